-- DaVinci Resolve as its manual for scripts describes it, with one open project. Runs the script
-- that it is given and prints what becomes of the project. In the environment:
--
--   OSIE=Talk;Film        the timelines that are there
--   WYBRANE=/a.mov;/b.wav the clips that are selected in the media pool
--   WERSJA=18             clips can't be asked for the selection
--   WERSJA=21.1           the free edition: scripts can't touch files
local ffi = require("ffi")
ffi.cdef("int usleep(unsigned);")
local io, skrypt, wersja = io, arg[1], os.getenv("WERSJA")

local function kazdy(zmienna) return (os.getenv(zmienna) or ""):gmatch("[^;]+") end

local function nowaOs(nazwa) return {GetName = function() return nazwa end} end
local osie = {}
for nazwa in kazdy("OSIE") do osie[#osie + 1] = nowaOs(nazwa) end

local function zajeta(nazwa)
  for _, jest in ipairs(osie) do
    if jest:GetName() == nazwa then return true end
  end
  return false
end

local function sekundy(czas)
  local licznik, mianownik = czas:match("^(%d+)/(%d+)s$")
  return ("%.6g"):format(licznik and licznik / mianownik or czas:match("^(%d+)s$"))
end

-- "0+2 from 1 of file:///a.mov": two seconds at the beginning, of what the file has after one.
local function klipy(xml)
  local pliki, wynik = {}, {}
  for id, plik in xml:gmatch('<asset id="([^"]+)".-src="([^"]+)"') do pliki[id] = plik end
  for id, gdzie, od, trwa in xml:gmatch(
    '<asset%-clip [^>]-ref="([^"]+)" offset="([^"]+)" start="([^"]+)" duration="([^"]+)"') do
    wynik[#wynik + 1] =
      ("%s+%s from %s of %s"):format(sekundy(gdzie), sekundy(trwa), sekundy(od), pliki[id])
  end
  return table.concat(wynik, ", ")
end

local pula = {}
function pula:ImportTimelineFromFile(plik, opcje)
  local uchwyt = io.open(plik, "rb")
  local xml = uchwyt and uchwyt:read("*a") or ""
  -- The name in the file wins, and neither may be taken.
  local nazwa = (xml:match('<project name="([^"]*)"') or "")
    :gsub("&(%w+);", {amp = "&", lt = "<", gt = ">", quot = '"'})
  if not xml:find("</fcpxml>") or zajeta(nazwa) or zajeta(opcje.timelineName) then return nil end
  osie[#osie + 1] = nowaOs(nazwa)
  print(nazwa .. ": " .. klipy(xml))
  return osie[#osie]
end
local function wybrane()
  local wynik = {{GetClipProperty = function() return "" end}}  -- a timeline
  for plik in kazdy("WYBRANE") do
    wynik[#wynik + 1] = {
      GetClipProperty = function(_, co) return assert(co == "File Path") and plik end,
    }
  end
  return wynik
end
if wersja == "18" then
  function pula:GetCurrentFolder() return {GetClipList = wybrane} end
else
  pula.GetSelectedClips = wybrane
end

local projekt = {
  GetName = function() return 'Film "1"' end,
  GetMediaPool = function() return pula end,
  GetTimelineCount = function() return #osie end,
  GetTimelineByIndex = function(_, i) return osie[i] end,
  SetCurrentTimeline = function(_, ktora) print("shown: " .. ktora:GetName()) return true end,
}
resolve = {
  GetProjectManager = function()
    return {GetCurrentProject = function() return projekt end}
  end,
}

bmd = {
  wait = function(czas)
    io.stdout:flush()
    ffi.C.usleep(czas * 1e5)  -- ten times as fast
  end,
  readdir = function(wzor)
    local wpisy = {}
    for nazwa in io.popen('ls "' .. wzor:match("^(.*)/%*%.json$") .. '"'):lines() do
      if nazwa:find("%.json$") then wpisy[#wpisy + 1] = {Name = nazwa, IsDir = false} end
    end
    return wpisy
  end,
}

local script = assert(loadfile(skrypt))
if wersja == "21.1" then
  _G.io, os.remove, os.rename, os.execute, require, bmd.readdir = nil, nil, nil, nil, nil, nil
end
script()
