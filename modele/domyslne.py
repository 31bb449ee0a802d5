"""Makes the program's own small models: they hear where people speak, so that dead air can be cut.

    /usr/bin/python3 modele/domyslne.py NETWORK FOLDER

writes the files of the model "wolmar41test" in the forms that larger ones have. The recogniser
hears speech but knows no words: it writes a dot for every syllable. One that knows words fits in
its place, and the cut model serves both.

NETWORK is what narzedzia/siec_mowy fetches: the voice-activity network silero_vad_v6.onnx. Its
weights go into the recogniser, so its licence goes along.
"""

import json
import math
import shutil
import sys
from pathlib import Path

import numpy as np
import onnx
import onnx.parser
from onnx import numpy_helper

LICENCE = Path(__file__).with_name("silero-LICENSE.txt")


def save(file, graph, constants, weights_apart=False):
    """Writes one model: its graph in ONNX's own text form, its constants as numbers or arrays.
    Those of whole numbers are indices and sizes, the others 32-bit floats."""
    model = onnx.parser.parse_model(f'<ir_version: 8, opset_import: ["": 17]> model {graph}')
    for name, values in constants.items():
        array = np.asarray(values)
        if array.dtype != np.int64:
            array = array.astype(np.float32)
        model.graph.initializer.append(numpy_helper.from_array(array, name))
    onnx.checker.check_model(model)
    file.parent.mkdir(parents=True, exist_ok=True)
    weights = file.with_name(file.name + ".data")
    weights.unlink(missing_ok=True)  # new ones would be appended
    onnx.save(model, str(file), save_as_external_data=weights_apart, location=weights.name)


# --- The recogniser. A frame of its encoder lasts 80 ms, one of the network in it 32 ms.

PIECES = ["\u2581•", "•", "<blk>"]  # a new word, its next syllable, no speech
MOST_SYLLABLES = 2  # in a word: the cut model wants to see words begin often
ENCODER_FRAME, NETWORK_FRAME, COLUMN = 1280, 512, 128  # samples at 16 kHz
CHANNELS = 1024  # of an encoder frame
DURATIONS = 5  # a piece lasts 0 to 4 frames


def decibels(difference):
    """As a difference between logarithms of power."""
    return difference / 10 * math.log(10)


def network_weights(file):
    """Of the half of the network that hears 16 kHz, by the names that the encoder has for them."""
    rates = next(node for node in onnx.load(file).graph.node if node.op_type == "If")
    half = next(branch.g for branch in rates.attribute if branch.name == "then_branch")
    stored = {
        node.output[0].split("__")[-1]: numpy_helper.to_array(node.attribute[0].t)
        for node in half.node
        if node.op_type == "Constant"
    }

    def gates(name):  # of the memory: ONNX wants them in another order
        i, f, g, o = np.split(stored[f"decoder.rnn.{name}"], 4)
        return np.concatenate([i, o, f, g])

    weights = {"waves": stored["stft.forward_basis_buffer"]}
    for k in range(4):
        weights[f"w{k}"] = stored[f"encoder.{k}.reparam_conv.weight"]
        weights[f"b{k}"] = stored[f"encoder.{k}.reparam_conv.bias"]
    weights["inputs"] = gates("weight_ih")[None]
    weights["memories"] = gates("weight_hh")[None]
    weights["biases"] = np.concatenate([gates("bias_ih"), gates("bias_hh")])[None]
    weights["votes"] = stored["decoder.decoder.2.weight"].reshape(128, 1)
    weights["no_votes"] = stored["decoder.decoder.2.bias"]
    return weights


def front_end(folder):
    """Only hands the sound on, in columns, filled up to whole frames."""
    save(
        folder / "nemo128.onnx",
        """(float[1,N] waveforms, int64[1] waveforms_lens)
        => (float[1,128,T] features, int64[1] features_lens)
        {
            samples = Shape<start = 1>(waveforms)
            minus_samples = Neg(samples)
            missing = Mod(minus_samples, whole_frames)
            silence = Concat<axis = 0>(nowhere_else, missing)
            padded = Pad(waveforms, silence)
            rows = Reshape(padded, in_columns)
            features = Transpose<perm = [0,2,1]>(rows)
            features_lens = Shape<start = 2>(features)
        }""",
        {
            "whole_frames": [math.lcm(ENCODER_FRAME, NETWORK_FRAME)],
            "nowhere_else": [0, 0, 0],
            "in_columns": [1, -1, COLUMN],
        },
    )


def encoder(folder, network):
    """Says of a frame whether there is speech (above 0), whether a word begins, and how many frames
    the syllable lasts, as the durations' logits. The other channels are empty.

    The network misses whoever is much quieter than the others, so it gets all voices about as loud.
    Steady noise isn't raised with them: it would pass for a voice. The network takes whispers for
    noise, so what is nearer to the talk around than to the quiet there needs less of its
    consent."""
    save(
        folder / "encoder-model.onnx",
        """(float[1,128,n] audio_signal, int64[1] length)
        => (float[1,1024,T] outputs, int64[1] encoded_lengths)
        {
            sound = Transpose<perm = [0,2,1]>(audio_signal)

            samples = Reshape(sound, row)
            samples_2 = Mul(samples, samples)
            power = AveragePool<kernel_shape = [256], strides = [256]>(samples_2)
            smooth_power = AveragePool<kernel_shape = [3], pads = [1,1]>(power)
            some_power = Add(smooth_power, hardly_any)
            level = Log(some_power)

            loudest = MaxPool<kernel_shape = [5], strides = [5]>(level)
            minus_loudest = Neg(loudest)
            minus_noise = MaxPool<kernel_shape = [251], pads = [125,125]>(minus_loudest)
            loudest_near = MaxPool<kernel_shape = [25], pads = [12,12]>(loudest)
            missing_level = Sub(clear_level, loudest_near)
            height_near = Add(loudest_near, minus_noise)
            unsteady_height = Sub(height_near, steady)
            earned_lift = Mul(unsteady_height, five)
            wanted_lift = Min(missing_level, earned_lift)
            lift = Clip(wanted_lift, none, most_lift)
            smooth_lift = AveragePool<kernel_shape = [7], pads = [3,3]>(lift)
            half_lift = Mul(smooth_lift, half)
            gain = Exp(half_lift)
            gain_column = Reshape(gain, column)
            blocks = Reshape(sound, in_blocks)
            even_sound = Mul(blocks, gain_column)

            parts = Reshape(even_sound, network_frames)
            ends = Slice(parts, minus_64, no_end, second)
            ends_later = Pad(ends, row_before)
            ends_before = Slice(ends_later, zero, minus_1, zero)
            heard = Concat<axis = 1>(ends_before, parts)
            heard_3d = Unsqueeze(heard, second)
            mirrored = Pad<mode = "reflect">(heard_3d, end_of_64)
            spectrum = Conv<strides = [128]>(mirrored, waves)
            cosines, sines = Split<axis = 1>(spectrum)
            cosines_2 = Mul(cosines, cosines)
            sines_2 = Mul(sines, sines)
            energies = Add(cosines_2, sines_2)
            x = Sqrt(energies)
            x0 = Conv<pads = [1,1]>(x, w0, b0)
            y0 = Relu(x0)
            x1 = Conv<pads = [1,1], strides = [2]>(y0, w1, b1)
            y1 = Relu(x1)
            x2 = Conv<pads = [1,1], strides = [2]>(y1, w2, b2)
            y2 = Relu(x2)
            x3 = Conv<pads = [1,1]>(y2, w3, b3)
            y3 = Relu(x3)
            in_order = Transpose<perm = [0,2,1]>(y3)
            memory = LSTM<hidden_size = 128>(in_order, inputs, memories, biases)
            for_speech = Relu(memory)
            voted = MatMul(for_speech, votes)
            voice_32_ms = Add(voted, no_votes)
            voice_column = Reshape(voice_32_ms, column)
            voice_twice = Concat<axis = 2>(voice_column, voice_column)
            voice_16_ms = Reshape(voice_twice, row)
            voice = MaxPool<kernel_shape = [5], strides = [5]>(voice_16_ms)

            loudest_around = MaxPool<kernel_shape = [251], pads = [125,125]>(loudest)
            below_talk = Sub(loudest_around, loudest)
            above_noise = Add(loudest, minus_noise)
            too_far_below = Min(above_noise, far_below)
            is_loud = Less(below_talk, too_far_below)
            clearest_around = MaxPool<kernel_shape = [251], pads = [125,125]>(voice)
            somebody_talks = Greater(clearest_around, none)
            likely = And(is_loud, somebody_talks)
            voice_or_whisper = Add(voice, benefit_of_doubt)
            likely_voice = Where(likely, voice_or_whisper, voice)

            loudest_before = MaxPool<kernel_shape = [12], pads = [11,0]>(level)
            loudest_after = MaxPool<kernel_shape = [12], pads = [0,11]>(level)
            surroundings = Min(loudest_before, loudest_after)
            height = Sub(level, surroundings)
            highest = MaxPool<kernel_shape = [5], strides = [5]>(height)
            is_pause = Less(highest, pause)
            speech = Where(is_pause, never, likely_voice)

            depth = Neg(height)
            deepest_near = MaxPool<kernel_shape = [7], pads = [3,3]>(depth)
            is_valley = Equal(depth, deepest_near)
            valleys = Where(is_valley, depth, none)
            valley = MaxPool<kernel_shape = [5], strides = [5]>(valleys)
            speaks = Greater(speech, none)
            speaks_number = Cast<to = 1>(speaks)
            one_later = Pad(speaks_number, frame_before)
            spoke = Slice(one_later, zero, minus_1, third)
            begins = Less(spoke, half)
            after_gap = Greater(valley, between_words)
            new_word = Or(begins, after_gap)
            after_valley = Greater(valley, between_syllables)
            new_syllable = Or(begins, after_valley)
            same_syllable = Not(new_syllable)
            goes_on = And(speaks, same_syllable)

            new_word_number = Cast<to = 1>(new_word)
            goes_on_number = Cast<to = 1>(goes_on)
            lasts = Conv<pads = [0,4]>(goes_on_number, ahead, unless)
            answer = Concat<axis = 1>(speech, new_word_number, lasts)
            outputs = Pad(answer, other_channels)
            encoded_lengths = Shape<start = 2>(outputs)
        }""",
        network
        | {
            "network_frames": [-1, NETWORK_FRAME],  # each is heard with the 4 ms before it
            "minus_64": [-64],
            "minus_1": [-1],
            "no_end": [2**62],
            "zero": [0],
            "second": [1],
            "third": [2],
            "row_before": [1, 0, 0, 0],
            "end_of_64": [0, 0, 0, 0, 0, 64],
            "column": [1, -1, 1],
            "row": [1, 1, -1],
            "in_blocks": [1, -1, ENCODER_FRAME],
            "hardly_any": 1e-9,
            "clear_level": decibels(-15),
            "most_lift": decibels(18),
            "steady": decibels(4),  # how far noise rises above its quietest moments
            "five": 5.0,
            "far_below": decibels(20),
            "benefit_of_doubt": 5.0,
            # How far the sound sinks below what is on both sides of it:
            "between_syllables": decibels(3),
            "between_words": decibels(12),
            "pause": decibels(-20),
            "never": -20.0,
            "none": 0.0,
            "half": 0.5,
            "frame_before": [0, 0, 1, 0, 0, 0],
            # Of 1 to 4 frames the least wins after which the syllable doesn't go on.
            "ahead": np.diag([0.0, -80, -60, -40, 0])[:, None],
            "unless": [0.0, 80, 60, 40, 20],
            "other_channels": [0, 0, 0, 0, CHANNELS - 2 - DURATIONS, 0],
        },
        weights_apart=True,  # as larger ones have them
    )


def decoder(folder):
    """Names the piece. Its memory counts the syllables of the word."""
    save(
        folder / "decoder_joint-model.onnx",
        """(float[1,1024,1] encoder_outputs, int32[1,1] targets, int32[1] target_length,
         float[2,1,640] input_states_1, float[2,1,640] input_states_2)
        => (float[1,V] outputs, float[2,1,640] output_states_1, float[2,1,640] output_states_2)
        {
            frame = Squeeze(encoder_outputs, time)
            speech, begins, lasts, rest = Split<axis = 1>(frame, channels)
            syllables = ReduceMax<keepdims = 0>(input_states_1)
            after_gap = Greater(begins, half)
            is_full = Greater(syllables, most)
            new_word = Or(after_gap, is_full)
            word = Where(new_word, speech, never)
            syllable = Where(new_word, never, speech)
            outputs = Concat<axis = 1>(word, syllable, blank, lasts)

            before = Where(new_word, none, input_states_1)
            output_states_1 = Add(before, one)
            output_states_2 = Identity(input_states_2)
        }""",
        {
            "time": [2],
            "channels": [1, 1, DURATIONS, CHANNELS - 2 - DURATIONS],
            "half": 0.5,
            "most": MOST_SYLLABLES - 0.5,
            "never": -20.0,
            "blank": [[0.0]],
            "none": 0.0,
            "one": 1.0,
        },
    )
    vocabulary = "".join(f"{piece} {k}\n" for k, piece in enumerate(PIECES))
    (folder / "vocab.txt").write_text(vocabulary, encoding="utf-8")


# --- The cut model. It judges every millisecond by its place among words, utterances and takes.


def since_word(seconds):
    """As column 99 has the time since the last word began."""
    return math.log(1 + seconds) / 2.3


def next_take(seconds):
    """As column 98 has the time until somebody says the same again."""
    return 1 - seconds / 60


def cut_model(folder):
    """Words stay with a margin. An utterance that is soon said again goes, and its surroundings are
    doubtful; so is a pause, the more sound it has. Short remarks are worth the least. A recording
    without words stays whole: column 99 is empty there."""
    save(
        folder / "onnx/wolmar41test.onnx",
        """(float[1,N,101] x, int64[2] fine_range) => (float[1,1,K] prob)
        {
            first = Slice(fine_range, zero, one)
            end = Slice(fine_range, one, two)
            frames = Slice(x, first, end, one)
            columns = Transpose<perm = [0,2,1]>(frames)
            place = Gather<axis = 1>(columns, column_94)
            length = Gather<axis = 1>(columns, column_95)
            again = Gather<axis = 1>(columns, column_98)
            since = Gather<axis = 1>(columns, column_99)

            not_at_once = Less(again, at_once)
            soon = Greater(again, much_later)
            retaken = And(not_at_once, soon)
            retaken_number = Cast<to = 1>(retaken)
            retaken_near = MaxPool<kernel_shape = [601], pads = [300,300]>(retaken_number)
            is_clear = Less(retaken_near, half)

            in_utterance = Greater(place, none)
            in_word = Less(since, longest_word)
            spoken = And(in_utterance, in_word)
            spoken_number = Cast<to = 1>(spoken)
            good = Sub(spoken_number, retaken_number)
            good_near = MaxPool<kernel_shape = [364], pads = [200,163]>(good)
            with_margins = Greater(good_near, retaken_number)
            word_begins = Less(since, shortest_word)
            begins_clear = And(word_begins, is_clear)
            stays = Or(with_margins, begins_clear)

            spectrum = Slice(columns, zero, eighty, one)
            loudness = ReduceMean<axes = [1]>(spectrum)
            sound = Clip(loudness, soft, loud)
            doubt = Mul(sound, most_doubt)
            pause = Add(doubt, dead_air)
            goes = Where(is_clear, pause, dropped_words)
            bonus = Mul(length, most_bonus)
            worth = Add(bonus, words)
            prob = Where(stays, worth, goes)
        }""",
        {
            "zero": [0],
            "one": [1],
            "two": [2],
            "eighty": [80],
            "column_94": [94],
            "column_95": [95],
            "column_98": [98],
            "column_99": [99],
            "at_once": next_take(0.5),  # sooner it is rather a figure of speech
            "much_later": next_take(4),
            "shortest_word": since_word(0.4),
            "longest_word": since_word(0.9),
            "none": 0.0,
            "half": 0.5,
            "soft": -1.0,
            "loud": 1.0,
            # Frames from 0.45 on stay; the editor takes those from 0.15 on for speech.
            "dead_air": 0.07,
            "most_doubt": 0.06,
            "dropped_words": 0.3,
            "words": 0.85,
            "most_bonus": 0.1,
        },
    )
    # From which confidence a cut counts as certain, good or doubtful.
    thresholds = {"pewne": 0.6, "dobre": 0.4, "wahanie": 0.2}
    (folder / "wolmar41test.json").write_text(json.dumps(thresholds))


def main():
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    network, folder = network_weights(sys.argv[1]), Path(sys.argv[2])
    front_end(folder / "parakeet-onnx")
    encoder(folder / "parakeet-onnx", network)
    decoder(folder / "parakeet-onnx")
    cut_model(folder)
    shutil.copyfile(LICENCE, folder / LICENCE.name)


if __name__ == "__main__":
    main()
