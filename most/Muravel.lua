-- Muravel's side of the exchange with DaVinci Resolve. Workspace > Scripts > Muravel starts it, and
-- it stays: timelines that Muravel sends become timelines of the open project. Chosen once more, it
-- sends the clips that are selected in the media pool to Muravel, and the first one goes on.
--
-- Both sides read and write the folder Muravel/Most; interface/stan/most.h tells what lies there.

local function powiedz(tekst) print("Muravel: " .. tekst) end

if not (io and io.open and os.remove and os.rename and bmd and bmd.readdir) then
  return powiedz("this edition of DaVinci Resolve doesn't let scripts read or write files. "
    .. "DaVinci Resolve Studio does, and so does the free edition up to 21.0.")
end

local function zmienna(nazwa)
  local wartosc = os.getenv(nazwa)
  return wartosc ~= "" and wartosc or nil
end
local dane = zmienna("APPDATA") or zmienna("XDG_DATA_HOME")
  or (zmienna("HOME") or "") .. "/.local/share"
local most = dane .. "/Muravel/Most/"
local obecny = most .. "resolve/obecny.json"

-- --- Files

local function wczytaj(plik)
  local uchwyt = io.open(plik, "rb")
  if not uchwyt then return nil end
  local tresc = uchwyt:read("*a")
  uchwyt:close()
  return tresc
end

local function zapisz(plik, tresc)
  local uchwyt = io.open(plik, "wb")
  if not uchwyt then return false end
  local zapisane = uchwyt:write(tresc)
  return uchwyt:close() and zapisane and true or false
end

-- Muravel may look at any moment: the name appears when the file is whole.
local function zapiszNowy(plik, tresc)
  return zapisz(plik .. ".tmp", tresc) and os.rename(plik .. ".tmp", plik)
end

local function nazwyWiadomosci(folder)
  local nazwy = {}
  for _, wpis in ipairs(bmd.readdir(folder .. "*.json") or {}) do
    if not wpis.IsDir then nazwy[#nazwy + 1] = wpis.Name end
  end
  return nazwy
end

-- --- JSON: objects of texts and numbers, which is all that is exchanged

local function utf8(kod)
  if kod < 0x80 then return string.char(kod) end
  local koniec, pierwszy = "", 0x40
  repeat
    koniec = string.char(0x80 + kod % 0x40) .. koniec
    kod = math.floor(kod / 0x40)
    pierwszy = pierwszy / 2
  until kod < pierwszy
  return string.char(0x100 - 2 * pierwszy + kod) .. koniec
end

local function odkodowany(tekst)
  tekst = tekst:gsub("\\u([dD][89abAB]%x%x)\\u([dD][c-fC-F]%x%x)", function(wyzszy, nizszy)
    return utf8(0x10000 + tonumber(wyzszy, 16) % 0x400 * 0x400 + tonumber(nizszy, 16) % 0x400)
  end)
  return (tekst:gsub("\\u(%x%x%x%x)", function(kod) return utf8(tonumber(kod, 16)) end))
end

local ucieczki = {
  ['"'] = "\\u0022", ["\\"] = "\\u005c", ["/"] = "/", b = "\\u0008", f = "\\u000c", n = "\\u000a",
  r = "\\u000d", t = "\\u0009",
}

local function obiekt(json)
  local pola = {}
  json = (json or ""):gsub("\\(.)", ucieczki)  -- from here on a quote ends a text
  for klucz, liczba in json:gmatch('"([^"]*)"%s*:%s*(%-?%d[%d%.eE+-]*)') do
    pola[klucz] = tonumber(liczba)
  end
  for klucz, tekst in json:gmatch('"([^"]*)"%s*:%s*"([^"]*)"') do
    pola[klucz] = odkodowany(tekst)
  end
  return pola
end

local function cytat(tekst)
  return '"' .. tekst:gsub('[%c"\\]', function(znak)
    return ("\\u%04x"):format(znak:byte())
  end) .. '"'
end

-- --- What the user reads

local teksty = {
  en = {
    brakProjektu = "open a project in Resolve",
    nieWczytano = "Resolve could not read the timeline",
    wybierz = "select clips in the media pool, then choose Workspace > Scripts > Muravel again",
    wyslano = "clips sent to Muravel: ",
    brakMuravela = "start Muravel once, then choose Workspace > Scripts > Muravel again",
    gotowe = "connected",
  },
  pl = {
    brakProjektu = "otwórz projekt w Resolve",
    nieWczytano = "Resolve nie wczytał osi czasu",
    wybierz = "zaznacz klipy w Media Pool i wybierz jeszcze raz Workspace > Scripts > Muravel",
    wyslano = "klipy wysłane do Muravela: ",
    brakMuravela = "uruchom raz Muravela i wybierz jeszcze raz Workspace > Scripts > Muravel",
    gotowe = "połączono",
  },
}
local T = teksty[obiekt(wczytaj(most .. "muravel.json")).jezyk] or teksty.en

-- --- Resolve

local program = resolve or Resolve()

local function otwartyProjekt()
  return program:GetProjectManager():GetCurrentProject()
end

local function wolnaNazwa(projekt, nazwa)
  local zajete = {}
  for i = 1, projekt:GetTimelineCount() do
    zajete[projekt:GetTimelineByIndex(i):GetName()] = true
  end
  local wolna, numer = nazwa, 1
  while zajete[wolna] do
    numer = numer + 1
    wolna = nazwa .. " " .. numer
  end
  return wolna
end

-- Resolve refuses a timeline whose name is taken, and not every version listens to the name that it
-- is given beside the file. So the file says it too.
local function nazwij(plik, nazwa)
  local xml = wczytaj(plik)
  if not xml then return end
  local wXml = nazwa:gsub("[&<\"]", {["&"] = "&amp;", ["<"] = "&lt;", ['"'] = "&quot;"})
  zapisz(plik, (xml:gsub('(<project name=")[^"]*', function(przed) return przed .. wXml end, 1)))
end

local function wczytajOs(prosba)
  local projekt = otwartyProjekt() or error(T.brakProjektu, 0)
  local nazwa = wolnaNazwa(projekt, prosba.nazwa)
  nazwij(prosba.xml, nazwa)
  local pula = projekt:GetMediaPool()
  local wczytana = pula:ImportTimelineFromFile(prosba.xml, {timelineName = nazwa})
  if not wczytana then error(T.nieWczytano, 0) end
  projekt:SetCurrentTimeline(wczytana)
  return wczytana:GetName()
end

local function wybraneKlipy()
  local pula = (otwartyProjekt() or error(T.brakProjektu, 0)):GetMediaPool()
  local umie, klipy = pcall(function() return pula:GetSelectedClips() end)
  if not umie then klipy = pula:GetCurrentFolder():GetClipList() end  -- before 19.1
  local pliki = {}
  for _, klip in ipairs(klipy or {}) do
    local plik = klip:GetClipProperty("File Path")
    if plik and plik ~= "" then pliki[#pliki + 1] = cytat(plik) end  -- timelines have none
  end
  return pliki
end

-- --- A second start: the clips

local function wyslijKlipy()
  local pliki = wybraneKlipy()
  if #pliki == 0 then return powiedz(T.wybierz) end
  local id = ("resolve-%d-%d"):format(os.time(), os.clock() * 1e6 % 1e6)
  local zadanie = ('{"id": "%s", "host": "resolve", "pliki": [%s]}'):format(
    id, table.concat(pliki, ", "))
  local wyslane = zapiszNowy(most .. "do_muravela/" .. id .. ".json", zadanie)
  powiedz(wyslane and T.wyslano .. #pliki or T.brakMuravela)
end

local function innyDziala()
  local czas = obiekt(wczytaj(obecny)).czas
  if not czas then  -- it may just be writing
    bmd.wait(0.2)
    czas = obiekt(wczytaj(obecny)).czas
  end
  return czas and os.time() - czas <= 6
end

if innyDziala() then return wyslijKlipy() end

-- --- The first one: timelines

local poczatek = os.time()

local function zglosObecnosc()
  local otwarty, nazwa = pcall(function() return cytat(otwartyProjekt():GetName()) end)
  local projekt = otwarty and ', "projekt": ' .. nazwa or ""
  return zapisz(obecny, ('{"czas": %d%s}'):format(os.time(), projekt))
end

-- True: it asks to end.
local function wykonaj(nazwa)
  local plik = most .. "resolve/do_hosta/" .. nazwa
  local prosba = obiekt(wczytaj(plik))
  if not os.remove(plik) then return false end  -- done once, even when Resolve doesn't survive it
  if prosba.rodzaj == "koniec" then return (prosba.czas or 0) >= poczatek end
  if prosba.rodzaj ~= "os" then return false end
  local udane, wynik = pcall(wczytajOs, prosba)
  -- What Resolve itself says of a failure helps nobody.
  if not udane and wynik ~= T.brakProjektu then wynik = T.nieWczytano end
  local odpowiedz = udane and '{"ok": true, "nazwa": %s}' or '{"ok": false, "blad": %s}'
  zapiszNowy(most .. "resolve/odpowiedzi/" .. nazwa, odpowiedz:format(cytat(tostring(wynik))))
  return false
end

if not zglosObecnosc() then return powiedz(T.brakMuravela) end
-- Nobody waits for what was asked before.
for _, nazwa in ipairs(nazwyWiadomosci(most .. "resolve/do_hosta/")) do
  os.remove(most .. "resolve/do_hosta/" .. nazwa)
end
powiedz(T.gotowe)

local koniec = false
while not koniec do
  zglosObecnosc()
  for _, nazwa in ipairs(nazwyWiadomosci(most .. "resolve/do_hosta/")) do
    koniec = wykonaj(nazwa) or koniec
  end
  if not koniec then bmd.wait(0.5) end
end
os.remove(obecny)
