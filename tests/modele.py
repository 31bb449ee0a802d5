"""Tiny models in place of the real ones: they hear pure tones as words.

    /usr/bin/python3 tests/modele.py FOLDER

fills a folder of models. tests/tony.h makes the sound to go with them.
"""

import json
import sys
from base64 import b64encode
from pathlib import Path

import numpy as np
import onnx
import onnx.parser
from onnx import numpy_helper

FOLDER = Path(sys.argv[1])


def save(path, graph, weights=None, **options):
    """Writes one model: its graph in ONNX's own text form, its larger constants as arrays."""
    model = onnx.parser.parse_model(f'<ir_version: 8, opset_import: ["": 17]> model {graph}')
    for name, values in (weights or {}).items():
        array = np.asarray(values, np.float32)
        model.graph.initializer.append(numpy_helper.from_array(array, name))
    file = FOLDER / path
    file.parent.mkdir(parents=True, exist_ok=True)
    onnx.save(model, str(file), **options)


# --- The recogniser. A frame of its encoder lasts 80 ms, the features below it 10 ms.


class Token:
    def __init__(self, text, tone, frames, follows=None):
        self.text = text  # "\u2581" stands for a space
        self.tone = tone  # Hz, whole hundreds: then a tone fills each 10 ms with whole waves
        self.frames = frames  # how many encoder frames it lasts
        self.follows = follows  # heard only right after this token


WORDS = {"tak": 500, "nie": 800, "dobrze": 1100, "może": 1400, "potem": 1700, "dom": 2000}
COUNTER = 2600

TOKENS = [Token("\u2581" + word, tone, 3) for word, tone in WORDS.items()]
# One word of two pieces: both begin on the same frame.
TOKENS += [Token("\u2581jesz", 2300, 0), Token("cze", 2300, 3, follows="\u2581jesz")]
# One tone that counts: the decoder's state knows how many numbers it has said.
NUMBERS = ["\u2581raz", "\u2581dwa", "\u2581trzy"]
TOKENS += [Token(number, COUNTER, 3) for number in NUMBERS]
# A piece without text ends a word, so that the same word can be heard again.
END = Token("\u2581", None, 1)
BLANK = Token("<blk>", None, 1)
TOKENS += [END, BLANK]

TONES = sorted({token.tone for token in TOKENS if token.tone})


def recogniser():
    time = np.arange(160) / 16000
    waves = [wave(2 * np.pi * tone * time) / 160 for tone in TONES for wave in (np.cos, np.sin)]
    pairs = np.zeros((128, len(waves)))  # a tone's energy is its cosine's and its sine's
    for tone in range(len(TONES)):
        pairs[tone, 2 * tone : 2 * tone + 2] = 2
    # The share of each tone in the sound. As with real front ends, there is one frame more than
    # the length given.
    save(
        "parakeet-onnx/nemo128.onnx",
        """(float[1,N] waveforms, int64[1] waveforms_lens)
        => (float[1,128,T] features, int64[1] features_lens)
        <int64[4] one_frame = {0,0,0,160}, int64[1] hop = {160}, int64[1] channel = {1},
         float silence = {0.0001}>
        {
            padded = Pad(waveforms, one_frame)
            sound = Unsqueeze(padded, channel)
            parts = Conv<strides = [160]>(sound, waves)
            parts_squared = Mul(parts, parts)
            energies = MatMul(pairs, parts_squared)
            sound_squared = Mul(sound, sound)
            power = AveragePool<kernel_shape = [160], strides = [160]>(sound_squared)
            any_power = Add(power, silence)
            features = Div(energies, any_power)
            features_lens = Div(waveforms_lens, hop)
        }""",
        {"waves": np.array(waves)[:, None, :], "pairs": pairs},
    )
    # Means of eight frames. The weights lie in a file beside the model, as the real ones do.
    save(
        "parakeet-onnx/encoder-model.onnx",
        """(float[1,128,n] audio_signal, int64[1] length)
        => (float[1,1024,T] outputs, int64[1] encoded_lengths)
        <int64[6] rest = {0,0,0,0,0,7}, int64[1] eight = {8}>
        {
            padded = Pad(audio_signal, rest)
            means = AveragePool<kernel_shape = [8], strides = [8]>(padded)
            outputs = MatMul(channels, means)
            encoded_lengths = Div(length, eight)
        }""",
        {"channels": np.eye(1024, 128)},
        save_as_external_data=True,
        location="encoder-model.onnx.data",
    )

    never = -100
    hears = np.zeros((1024, len(TOKENS)))  # from half a frame on a tone outweighs the blank
    follows = np.zeros((len(TOKENS), len(TOKENS)))  # what may come after which token
    lengths = np.zeros((len(TOKENS), 5))
    for k, token in enumerate(TOKENS):
        lengths[k, token.frames] = 20
        if token.tone:
            hears[TONES.index(token.tone), k] = 10
            for last, other in enumerate(TOKENS):
                same_word = other.tone == token.tone and other.text != token.follows
                if same_word or token.follows not in (None, other.text):
                    follows[last, k] = never
    end, blank = TOKENS.index(END), TOKENS.index(BLANK)
    hears[: len(TONES), end] = -10
    follows[[end, blank], end] = never
    first_number = next(k for k, token in enumerate(TOKENS) if token.text == NUMBERS[0])
    is_number = np.zeros(len(TOKENS))
    is_number[first_number : first_number + len(NUMBERS)] = 1
    save(
        "parakeet-onnx/decoder_joint-model.onnx",
        """(float[1,1024,1] encoder_outputs, int32[1,1] targets, int32[1] target_length,
         float[2,1,640] input_states_1, float[2,1,640] input_states_2)
        => (float[1,V] outputs, float[2,1,640] output_states_1, float[2,1,640] output_states_2)
        <int64[1] time = {2}, int64[1] batch = {0}, float never = {-100}>
        {
            last_is_number = Gather(is_number, targets)
            output_states_1 = Add(input_states_1, last_is_number)
            output_states_2 = Add(input_states_2, last_is_number)
            both_states = Mean(output_states_1, output_states_2)
            said = ReduceMean<keepdims = 0>(both_states)
            distance = Sub(numbers, said)
            off = Abs(distance)
            wrong = Mul(off, is_number)
            wrong_number = Mul(wrong, never)

            frame = Squeeze(encoder_outputs, time)
            heard = MatMul(frame, hears)
            follows_last = Gather(follows, targets)
            allowed = Squeeze(follows_last, batch)
            tokens = Sum(heard, at_rest, allowed, wrong_number)

            choice = Hardmax(tokens)
            durations = MatMul(choice, lengths)
            outputs = Concat<axis = 1>(tokens, durations)
        }""",
        {
            "hears": hears,
            "follows": follows,
            "lengths": lengths,
            "is_number": is_number,
            "numbers": np.arange(len(TOKENS)) - first_number,
            "at_rest": [{END: 8, BLANK: 5}.get(token, 0) for token in TOKENS],
        },
    )
    vocabulary = "".join(f"{token.text} {k}\n" for k, token in enumerate(TOKENS))
    (FOLDER / "parakeet-onnx/vocab.txt").write_text(vocabulary, encoding="utf-8")
    # Says the same token for ever and never moves on.
    save(
        "onnx/gadula.onnx",
        """(float[1,1024,1] encoder_outputs, int32[1,1] targets, int32[1] target_length,
         float[2,1,640] input_states_1, float[2,1,640] input_states_2)
        => (float[V] outputs, float[2,1,640] output_states_1, float[2,1,640] output_states_2)
        {
            outputs = Identity(always)
            output_states_1 = Identity(input_states_1)
            output_states_2 = Identity(input_states_2)
        }""",
        {"always": [1] + [0] * (len(TOKENS) - 1) + [1, 0, 0, 0, 0]},
    )


# --- Cut models


def cut_model(name, *outputs, columns=101, words=(89,)):
    """Every output is a line of the graph; what a line may use stands below."""
    names = ", ".join(f"float[K] {line.split()[0]}" for line in outputs)
    save(
        f"onnx/{name}.onnx",
        f"""(float[1,N,{columns}] x, int64[2] fine_range) => ({names})
        <int64[1] zero = {{0}}, int64[1] one = {{1}}, int64[1] two = {{2}},
         int64 first_column = {{0}},
         int64[{len(words)}] word_columns = {{{", ".join(map(str, words))}}},
         int64 last_column = {{-1}}, int64 last_but_one = {{-2}},
         float none = {{0}}, float least = {{0.1}}, float more = {{0.8}}, float three = {{3}}>
        {{
            first = Slice(fine_range, zero, one)
            end = Slice(fine_range, one, two)
            frames = Slice(x, first, end, one)
            number = Gather<axis = 2>(frames, first_column)
            word_marks = Gather<axis = 2>(frames, word_columns)
            in_word = ReduceMax<axes = [2], keepdims = 0>(word_marks)
            keeps = Mul(in_word, more)
            last = Gather<axis = 2>(frames, last_column)
            before_last = Gather<axis = 2>(frames, last_but_one)
            zeros = Mul(number, none)
            first_float = Cast<to = 1>(first)
            end_float = Cast<to = 1>(end)
            seen = Shape<start = 1, end = 2>(x)
            seen_float = Cast<to = 1>(seen)
            {chr(10).join(outputs)}
        }}""",
    )


def cut_models():
    # The frames of words stay.
    cut_model("wolmar41test", "prob = Add(keeps, least)")
    cut_model("kelpa37f", "prob = Add(keeps, least)")
    for name in "wolmar41test", "kelpa37f":
        thresholds = {"pewne": 0.7, "dobre": 0.5, "wahanie": 0.25}
        (FOLDER / f"{name}.json").write_text(json.dumps(thresholds))
    # Tell which frames they were shown: the first column holds a frame's number.
    cut_model(
        "okna",
        "prob = Identity(number)",
        "offset = Add(zeros, seen_float)",
        "probB = Add(zeros, first_float)",
        "offB = Add(zeros, end_float)",
    )
    cut_model("potrojne", "prob = Mul(number, three)")
    # Broken ones.
    cut_model("bez_prob", "offset = Identity(number)")
    cut_model("za_krotki", "prob = Slice(number, one, two, one)")
    cut_model("nieliczby", "prob = Div(zeros, zeros)")


# --- The Freeroam head


def freeroam():
    save(
        "onnx/frhead_pca.onnx",
        """(float[D,1024] enc) => (float[D,64] enc64)
        <int64[1] first = {0}, int64[1] end = {64}, int64[1] columns = {1}>
        {
            enc64 = Slice(enc, first, end, columns)
        }""",
    )
    # Dislikes every "nie". The means of the encoder's channels begin in column 12.
    dislikes = np.zeros((146, 1))
    dislikes[12 + TONES.index(WORDS["nie"])] = -100
    save(
        "onnx/frhead.onnx",
        """(float[1,K,146] x) => (float[1,K,1] ranking, float[1,K,1] p_zostaje)
        <float rest = {3}>
        {
            dislike = MatMul(x, dislikes)
            ranking = Add(dislike, rest)
            p_zostaje = Sigmoid(ranking)
        }""",
        {"dislikes": dislikes},
    )
    # Gives back what it was told.
    save(
        "onnx/echo.onnx",
        """(float[1,K,146] x) => (float[1,K,146] ranking, float[1,K,146] p_zostaje)
        {
            ranking = Identity(x)
            p_zostaje = Identity(x)
        }""",
    )


# --- The Korund recogniser. It knows the words of the other one, and some sounds of its own.

STUCK, OKAY, INHALE, OVERLOOKED = 2600, 2900, 3200, 3500
SOUNDS = {tone: word for word, tone in WORDS.items()}
SOUNDS |= {2300: "jeszcze", STUCK: "raz", OKAY: "okay", INHALE: "(inhale)", OVERLOOKED: "uff"}
HEARD = [None, *SOUNDS]  # what a channel of the encoder stands for; the first one is silence
EVENTS = {"(inhale)": "&", "(laugh)": "%"}
ALPHABET = [" ", *"abcdefghijklmnopqrstuvwxyząćęłńóśźż'-", *EVENTS.values()]

# Tokens: all bytes, then whole words, then those that stand for no text.
PIECES = [bytes([byte]) for byte in range(256)]
PIECES += [f" {word}".encode() for word in SOUNDS.values()]
TEXT_END = len(PIECES)
START, POLISH, ENGLISH, TRANSCRIBE = range(TEXT_END + 1, TEXT_END + 5)
MOST_WORDS = 100  # in one window
BAND = 62  # Hz from one band of its front end to the next


def package():
    folder = FOLDER / "korund8_pakiet"
    folder.mkdir(parents=True, exist_ok=True)

    def save_json(name, content):
        (folder / name).write_text(json.dumps(content, ensure_ascii=False), encoding="utf-8")

    lines = (f"{b64encode(piece).decode()} {k}\n" for k, piece in enumerate(PIECES))
    (folder / "multilingual.tiktoken").write_text("".join(lines))
    distances = np.abs(np.arange(201) * 40 - BAND * np.arange(1, 129)[:, None])
    np.maximum(1 - distances / BAND, 0).astype("<f4").tofile(folder / "mel_filters_128.f32")
    save_json(
        "tokenizer_meta.json",
        {
            "pl": {"pocz": [START, POLISH, TRANSCRIBE]},
            "en": {"pocz": [START, ENGLISH, TRANSCRIBE]},
            "spacja": PIECES.index(b" "),
            "tlumione": [START, POLISH, ENGLISH, TRANSCRIBE],
        },
    )
    save_json("ctc_meta.json", {"alfabet": ALPHABET, "zdarzenia": EVENTS})
    save_json("tor.json", {"slownik": "v4", "okno": 28.0})

    # The brain looks at the first values of an embedding.
    weights = {
        "pca_mu": np.zeros(1280),
        "pca_W": np.eye(1280, 64),
        "werdykt_w": np.eye(64)[0],
        "werdykt_b": np.array([-1]),
    }
    header, data = {}, b""
    for name, values in weights.items():
        begin, data = len(data), data + values.astype("<f4").tobytes()
        place = {"shape": values.shape, "data_offsets": [begin, len(data)]}
        header[name] = {"dtype": "F32", **place}
    header = json.dumps(header).encode()
    size = len(header).to_bytes(8, "little")
    (folder / "korund_mozg.safetensors").write_bytes(size + header + data)


def whisper():
    # A frame of 20 ms is one sound or silence.
    hears = np.zeros((128, len(HEARD)))
    for channel, tone in enumerate(HEARD):
        if tone:
            hears[round(tone / BAND) - 1, channel] = 1
    save(
        "whisper-fenka4a-onnx/whisper_fenka4a_encoder.onnx",
        """(float[n,3000,128] mel) => (float[n,1500,1280] enc)
        <int64[4] pairs = {0,1500,2,128}, int64[2] channels = {0,1280}>
        {
            frames = Reshape(mel, pairs)
            means = ReduceMean<axes = [2], keepdims = 0>(frames)
            tones = MatMul(means, hears)
            sounds = Add(tones, at_rest)
            loudest = Hardmax(sounds)
            enc = MatMul(loudest, all_channels)
        }""",
        {
            "hears": hears,
            "at_rest": [0 if tone else 1.3 for tone in HEARD],
            "all_channels": np.eye(len(HEARD), 1280),
        },
    )

    # All letters of a word are heard as long as its tone, and rather nothing than other letters.
    letters = np.full((1280, len(ALPHABET) + 1), -10)
    letters[:, 0] = 0
    letters[0, :2] = 10, 6  # the blank and the space
    for channel, tone in enumerate(HEARD):
        for letter in EVENTS.get(SOUNDS.get(tone), SOUNDS.get(tone, "")):
            letters[channel, 1 + ALPHABET.index(letter)] = 10
    save(
        "onnx/whisper_fenka4a_ctc.onnx",
        """(float[1,T,1280] enc) => (float[1,T,V] logp)
        {
            heard = MatMul(enc, letters)
            logp = LogSoftmax<axis = 2>(heard)
        }""",
        {"letters": letters},
    )

    # What the decoder will say after each token: the language twice, the sounds of the window in
    # their order, then the end. One sound it overlooks among others, one makes it repeat itself.
    save(
        "onnx/whisper_fenka4a_cross_kv.onnx",
        f"""(float[n,1500,1280] enc) => (float[n,C] cross_k, float[n,C] cross_v)
        <int64[4] one_later = {{0,1,0,-1}}, int64 silence = {{0}}, int64 time = {{1}},
         int64[1] row = {{1}}, int64 places = {{{MOST_WORDS + 1}}}, float[2] no_yes = {{0,1}},
         int64[1] first = {{1}}, int64[1] last = {{{MOST_WORDS + 1}}}, float half = {{0.5}},
         int64 okay = {{{HEARD.index(OKAY)}}}, float polish = {{{POLISH}}},
         int64 overlooked = {{{HEARD.index(OVERLOOKED)}}}, int64 stuck = {{{HEARD.index(STUCK)}}},
         float again = {{{PIECES.index(f" {SOUNDS[STUCK]}".encode())}}},
         int64[4] one_more = {{0,0,0,1}}, float end = {{{TEXT_END}}}>
        {{
            heard = ArgMax<axis = 2, keepdims = 0>(enc)
            before = Pad(heard, one_later)
            goes_on = Equal(heard, before)
            changes = Not(goes_on)
            sounds = Greater(heard, silence)
            clear = Less(heard, overlooked)
            clear_number = Cast<to = 1>(clear)
            sounds_number = Cast<to = 1>(sounds)
            clear_sounds = Mul(clear_number, sounds_number)
            any_clear = ReduceMax<axes = [1]>(clear_sounds)
            alone = Less(any_clear, half)
            noticed = Or(clear, alone)
            noticed_sounds = And(sounds, noticed)
            begins = And(changes, noticed_sounds)
            begins_number = Cast<to = 1>(begins)
            count = CumSum(begins_number, time)
            place = Mul(count, begins_number)
            place_number = Cast<to = 7>(place)
            in_order = OneHot(place_number, places, no_yes)
            heard_number = Cast<to = 1>(heard)
            heard_row = Unsqueeze(heard_number, row)
            ordered_row = MatMul(heard_row, in_order)
            ordered = Squeeze(ordered_row, row)
            first_sounds = Slice(ordered, first, last, row)
            first_numbers = Cast<to = 7>(first_sounds)
            words = Gather(says, first_numbers)

            hears_stuck = Gather<axis = 2>(enc, stuck)
            any_stuck = ReduceMax<axes = [1]>(hears_stuck)
            is_stuck = Greater(any_stuck, half)
            said = Where(is_stuck, again, words)
            hears_okay = Gather<axis = 2>(enc, okay)
            any_okay = ReduceMax<axes = [1]>(hears_okay)
            language = Add(any_okay, polish)
            all = Concat<axis = 1>(language, language, said)
            cross_k = Pad(all, one_more, end)
            cross_v = Identity(cross_k)
        }}""",
        {"says": [TEXT_END, *range(256, TEXT_END)]},
    )
    # Its memory grows by a row for every token. An embedding tells the token's number.
    save(
        "whisper-fenka4a-onnx/whisper_fenka4a_decoder.onnx",
        """(int64[n,J] tokens, float[4,n,P,1280] self_k, float[4,n,P,1280] self_v,
         float[n,C] cross_k, float[n,C] cross_v)
        => (float[n,J,51866] logits, float[4,n,Q,1280] self_k_out, float[4,n,Q,1280] self_v_out,
            float[n,J,1280] mozg)
        <int64 one = {1}, int64 vocabulary = {51866}, float[2] no_yes = {0,20},
         int64[1] values = {2}, int64[1] layers = {0}>
        {
            earlier_length = Shape<start = 2, end = 3>(self_k)
            earlier = Squeeze(earlier_length)
            new_length = Shape<start = 1, end = 2>(tokens)
            new = Squeeze(new_length)
            after = Add(earlier, new)
            places = Range(earlier, after, one)
            all = Shape<start = 1, end = 2>(cross_k)
            last = Sub(all, one)
            known_places = Min(places, last)
            next = Gather<axis = 1>(cross_k, known_places)
            next_token = Cast<to = 7>(next)
            logits = OneHot(next_token, vocabulary, no_yes)

            numbers = Cast<to = 1>(tokens)
            number = Unsqueeze(numbers, values)
            mozg = MatMul(number, spread)
            layer = Unsqueeze(mozg, layers)
            all_layers = Concat<axis = 0>(layer, layer, layer, layer)
            self_k_out = Concat<axis = 2>(self_k, all_layers)
            self_v_out = Concat<axis = 2>(self_v, all_layers)
        }""",
        {"spread": np.full((1, 1280), 1 / 256)},
    )


# --- The Korund editing models. Each sees in a frame's last columns what the one before it said.


def korund_editing():
    package = FOLDER / "korund8_pakiet"

    def save_json(name, content):
        (package / name).write_text(json.dumps(content, ensure_ascii=False), encoding="utf-8")

    thresholds = {"pewne": 0.7, "dobre": 0.5, "wahanie": 0.25}
    save_json("korund_wew12d_s1.json", thresholds)
    words = 89, 106  # where one is written, and where letters are heard
    for k in 1, 2, 3:
        # One opinion keeps whole sentences, the other one single words.
        cut_model(
            f"korund_wew12d_s{k}",
            "prob = Mul(last, more)",
            "offset = Identity(zeros)",
            "probB = Add(keeps, least)",
            "offB = Identity(zeros)",
            columns=178,
            words=words,
        )
        # Keep the words that Prelan keeps.
        cut_model(
            f"korund_wew13h_s{k}",
            "prob = Mul(before_last, keeps)",
            "offset = Identity(zeros)",
            "probB = Mul(last, keeps)",
            "offB = Identity(zeros)",
            columns=180,
            words=words,
        )

    # Tells which frames the transcript marks as a word.
    cut_model("znaki_slow", "prob = Identity(in_word)", columns=178, words=(101,))

    # Tell how many words a sentence has, and how sure they are.
    save_json("tarnik_meta.json", {"nx": 93, "crop": 4, "kolumna_pozycji_zero": 13})
    for name, column in ("tarnik_v7", 4), ("tarnik_v9", 14):
        save(
            f"onnx/{name}.onnx",
            f"""(float[1,W,93] x, float[1,W] t) => (float[1,W] p)
            <int64 column = {{{column}}}>
            {{
                p = Gather<axis = 2>(x, column)
            }}""",
        )

    # Drops words that are said again later; by its first, stricter opinion also those that were said
    # before.
    save_json(
        "prelan_meta.json",
        {
            "dubel": ["dubel_gbm.json", "dubel_w_gbm.json"],
            "crop": 16,
            "nx": 173,
            "prog_slowa": 0.5,
            "prog_ciecia": 0.5,
            "granice": {"maks_s": 0.1, "nad_tlem_db": 6, "pod_mowa_db": 20},
            "korund_drugi": ["korund_wew13h_s1"],
            "prozodia": True,
            "dubel_kandydaci": 8,
            "przejscia_okno": 2,
            "przejscia_stop": ["potem"],
            "tarniks_dalekie_blisko_s": 20,
        },
    )
    for name in "dubel_gbm.json", "dubel_w_gbm.json":
        same_words = [[10, 0.5, 1, 2, 0, 0], [0, 0, 0, 0, 1, -1], [0, 0, 0, 0, 1, 2]]
        save_json(name, {"baza": -1, "drzewa": [same_words]})
    repeats = np.zeros((171, 2))
    repeats[138] = 1, 1  # how much of what is around the word comes again
    repeats[142] = 1, 0  # how much of it was there before
    save(
        "onnx/prelan.onnx",
        """(float[1,W,171] x, float[1,W,2] sz, float[1,W] t) => (float[1,W,2] p)
        {
            repeated = MatMul(x, repeats)
            p = Sub(sz, repeated)
        }""",
        {"repeats": repeats},
    )


if __name__ == "__main__":
    recogniser()
    cut_models()
    freeroam()
    package()
    whisper()
    korund_editing()
