// The sounds of the demo: water for its film, a quiet room for a screen, and what Ben has said into his phone.
import { spawnSync } from 'node:child_process';
import { makeM4a, type Sound } from '../../apps/desktop/main/device-ai/speech/m4a.ts';
import type { MonoPcm } from '../../shared/motion/sound/mono-pcm.ts';
import { evenLoudness, resample } from '../../shared/motion/sound/resample.ts';
import { normalise, sweptNoise, tone } from '../../shared/motion/sound/synthesis.ts';
import { trimSilence } from '../../shared/motion/sound/trim.ts';
import { parseWav } from '../../shared/motion/sound/wav.ts';

/**
 * Mixes each sound from layers at this one sample rate and encodes it as M4A. A maker fills a
 * Float32Array through add(), which sums the layers in place, then levels the sum with
 * normalise(); whole() turns the result into 16-bit samples for the encoder. The memo also needs
 * the espeak-ng program to be installed.
 */
const RATE = 24_000;
const SECONDS = 8;

/** The sample library holds the same words. */
const MEMO =
  "Hi Ada, it's Ben. The printer can do the four hundred posters by the seventeenth of April. " +
  'Please tell Ms Petersen that the ferry gets its own sign. ' +
  'And bring the key of the cellar on Thursday. Thanks!';

const SOUNDS: Readonly<Record<string, () => MonoPcm>> = {
  'snd-phone-bed.m4a': water,
  'snd-desk-bed.m4a': room,
  'snd-desk-voice-en.m4a': memo,
};

/** By the name of their file. */
export async function makeSounds(): Promise<[name: string, bytes: Uint8Array][]> {
  return Promise.all(
    Object.entries(SOUNDS).map(async ([name, make]) => [name, (await makeM4a([whole(make())])).bytes] as const),
  ) as Promise<[string, Uint8Array][]>;
}

/** Small waves, one over the other, below a little wind. */
function water(): MonoPcm {
  const data = new Float32Array(SECONDS * RATE);
  add(data, 0, sweptNoise(SECONDS, RATE, [260, 420, 240], 1.3, 3), 0.5);
  for (let wave = 0; wave < 9; wave++) {
    // The remainders vary the waves without random numbers, so each run gives the same ones: the
    // first four last 2.2, 2.7, 3.2 and 2.45 seconds.
    const length = 2.2 + ((wave * 7) % 5) * 0.25;
    const pitch = 700 + ((wave * 5) % 7) * 130;
    // Waves start 0.72 seconds apart and so overlap. The last starts at 5.76 and would end at
    // 8.21; add() cuts what runs past the 8 seconds.
    add(data, wave * 0.72, sweptNoise(length, RATE, [pitch * 0.5, pitch, pitch * 0.6], 1.1, 11 + wave), 0.55);
  }
  return { rate: RATE, data: normalise(data, 0.3) };
}

/** Two soft chords over a hum. */
function room(): MonoPcm {
  const data = new Float32Array(SECONDS * RATE);
  add(data, 0, sweptNoise(SECONDS, RATE, [120, 160, 120], 1.4, 5), 0.12);
  const chords = [
    [146.83, 220, 293.66, 369.99],
    [123.47, 185, 293.66, 440],
  ];
  for (const [at, chord] of chords.entries()) {
    const partials = chord.map((hertz, note) => ({ hertz, amplitude: 0.3 / (note + 1), decay: 1.6 }));
    // The second chord starts at 3.8 seconds, 0.4 before the first ends, and finishes exactly at
    // 8.
    add(data, at * 3.8, tone(4.2, RATE, partials, 0.5), 0.5);
  }
  return { rate: RATE, data: normalise(data, 0.3) };
}

function memo(): MonoPcm {
  const said = spawnSync('espeak-ng', ['-v', 'en-gb+m3', '-s', '152', '-p', '38', '--stdout'], {
    input: MEMO,
    maxBuffer: 2 ** 26,
  });
  // The status is null when the program could not be started or was killed by a signal, so those
  // cases throw here too.
  if (said.status !== 0) throw new Error(`espeak-ng ended with ${said.status}: ${said.stderr}`);
  const { data } = evenLoudness(resample(trimSilence(parseWav(said.stdout)), RATE));
  // Nobody speaks in silence: the kitchen answers, and the phone hears its hum.
  const heard = new Float32Array(data.length + RATE / 2);
  // The voice goes in first at full strength; the loop below lays ever later and quieter copies
  // over it. A delay of 0.013 seconds is 312 samples. The extra half second in the buffer holds
  // the last echo and lets the hum outlast the words.
  add(heard, 0, data, 0.8);
  for (const [delay, loud] of [
    [0.013, 0.16],
    [0.029, 0.1],
    [0.047, 0.07],
    [0.081, 0.04],
  ] as const) {
    add(heard, delay, data, loud);
  }
  add(heard, 0, sweptNoise(heard.length / RATE, RATE, [180, 260, 200], 1.3, 9), 0.02);
  return { rate: RATE, data: normalise(heard, 0.7) };
}

function add(to: Float32Array, seconds: number, sound: Float32Array, loud: number): void {
  const start = Math.round(seconds * RATE);
  // A sound longer than the room left is cut, never written past the end.
  const end = Math.min(to.length, start + sound.length);
  for (let at = start; at < end; at++) to[at]! += sound[at - start]! * loud;
}

/**
 * Clamping comes before scaling because Int16Array wraps: a sample of 1.2 would become 39320 and
 * be stored as -26216, a loud click.
 */
const whole = ({ rate, data }: MonoPcm): Sound => ({
  rate,
  samples: Int16Array.from(data, (sample) => Math.max(-1, Math.min(1, sample)) * 32_767),
});
