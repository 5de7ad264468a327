/*
 * Holds the sound modules to exact numbers: how narration is cut, how WAV bytes are read and
 * written, and what resampling, levelling and mixing do to samples. Input is made here, from sines
 * and small byte arrays, so each expected value can be worked out by hand. The WAV cases start
 * from the module's own writer and patch its header, which lets the reader meet forms that the
 * writer doesn't produce. The last test runs once for each entry of MOTION_SOUNDS, so a new sound
 * is held to the same limits.
 */
import { expect, test } from 'vitest';
import { MOTION_SOUNDS } from '../effects.ts';
import type { MonoPcm } from './mono-pcm.ts';
import { motionSoundSamples, motionSoundWav } from './motion-sounds.ts';
import { cutLong, splitPhrases } from './phrases.ts';
import { evenLoudness, resample } from './resample.ts';
import { TrackBuilder } from './track.ts';
import { encodeWav, MOTION_SOUND_RATE, parseWav, wavBytes } from './wav.ts';

/**
 * Puts spoken text and pause lengths into one flat list, so that a single comparison checks both
 * and their order.
 */
const texts = (narration: string) =>
  splitPhrases(narration).map((piece) => ('text' in piece ? piece.text : piece.pause));

test('narration is spoken in phrases, and pauses where somebody wants them', () => {
  // 0.5 is raised to 1 and 9 is lowered to 5, in capitals too. Without a number, or with a unit,
  // the brackets stay as text.
  expect(texts('[pause 0.5]\n[PAUSE 9]\n[pause]\n[pause 2s]')).toEqual([1, 5, '[pause]', '[pause 2s]']);
  // The short greeting isn't a phrase of its own; it stays with the sentence after it.
  expect(texts('Good morning. We begin with the harbour at dawn, as it was.')).toEqual([
    'Good morning. We begin with the harbour at dawn, as it was.',
  ]);
  // The point in 3.5 ends no sentence, and "Why?" is too short to stand alone.
  expect(
    texts('The harbour wakes long before the town does. It costs 3.5 million a year to keep open! Why?'),
  ).toEqual(['The harbour wakes long before the town does.', 'It costs 3.5 million a year to keep open! Why?']);
  expect(texts('港は朝早く目を覚まします。船が次々に入ってきます。')).toEqual([
    '港は朝早く目を覚まします。船が次々に入ってきます。',
  ]);
  // Each script ends its sentences with its own sign, and a cut has to come after each of them.
  // The comma in the Amharic sentence must not cause one.
  const hindi = ['बंदरगाह सुबह बहुत जल्दी जाग जाता है।', 'नावें एक के बाद एक किनारे पर आती हैं।'];
  const amharic = ['ወደቡ በጣም በማለዳ ይነቃል፣ ሁሉም ሰው ወደ ሥራ ይሄዳል።', 'ጀልባዎቹ አንድ በአንድ ወደ ባሕር ዳርቻ ይመጣሉ።'];
  expect(texts(amharic.join(' '))).toEqual(amharic);
  const urdu = ['بندرگاہ صبح بہت جلدی جاگ جاتی ہے۔', 'کیا کشتیاں ایک کے بعد ایک آتی ہیں؟'];
  expect(texts([...hindi, ...urdu].join(' '))).toEqual([...hindi, ...urdu]);
  // 284 characters, with the only comma at the 164th: the cut is made there, although more words
  // would fit.
  const long = `${'harbour '.repeat(20)}and, ${'boats '.repeat(20)}`.trim();
  expect(cutLong(long).map((piece) => piece.slice(-4))).toEqual(['and,', 'oats']);
  // Without a blank or a comma the cut falls inside the word: 219 + 219 + 62 = 500.
  expect(cutLong('x'.repeat(500)).map(({ length }) => length)).toEqual([219, 219, 62]);
  expect(texts(long).join(' ')).toBe(long);
});

/**
 * The header is that of an empty file, 44 bytes at 22,050 hertz. Only the fields that parseWav
 * needs for the case are changed; the others, such as the byte rate, keep their old values.
 */
function wav(tag: number, bits: number, channels: number, body: ArrayLike<number>): Uint8Array {
  const head = wavBytes({ rate: 22_050, data: new Float32Array(0) });
  const file = new Uint8Array(44 + body.length);
  file.set(head);
  file.set(body, 44);
  const view = new DataView(file.buffer);
  // The size at 40 has 32 bits. Writing the lower 16 is enough, as the upper ones are zero in an
  // empty file and the bodies here are tiny.
  for (const [at, value] of [
    [20, tag],
    [22, channels],
    [34, bits],
    [40, body.length],
  ] as const)
    view.setUint16(at, value, true);
  return file;
}

// Stereo: 0, 64 is 16,384, which is 0.5 on the left, and with 0 on the right the mean is 0.25. In
// 24 bits the top byte 192 counts as -64, hence -0.5.
test.each<[string, Uint8Array, number[]]>([
  ['stereo', wav(1, 16, 2, [0, 64, 0, 0]), [0.25]],
  ['8 bits', wav(1, 8, 1, [128, 0]), [0, -1]],
  ['24 bits', wav(1, 24, 1, [0, 0, 64, 0, 0, 192]), [0.5, -0.5]],
  ['float', wav(3, 32, 1, new Uint8Array(new Float32Array([0.5]).buffer)), [0.5]],
])('a file with %s is read', (_, file, samples) => {
  expect([...parseWav(file).data]).toEqual(samples);
});

test('what is no sound of a known form is refused', () => {
  // Fifty bytes pass the check of the length, so it is the missing RIFF that is refused.
  expect(() => parseWav(new Uint8Array(50))).toThrow('not a wav');
  expect(() => parseWav(wav(1, 12, 1, [1, 2]))).toThrow('unsupported wav 1/12');
  const odd = encodeWav(new Float32Array([1, -1]));
  // A chunk of one byte, plus the byte that fills it up to an even length, goes between format and
  // data. A reader that forgot the filler would miss the data chunk.
  const withNote = new Uint8Array([
    ...odd.subarray(0, 36),
    78,
    79,
    84,
    69,
    1,
    0,
    0,
    0,
    7,
    0,
    ...odd.subarray(36),
  ]);
  expect([...new Int16Array(withNote.slice(-4).buffer)]).toEqual([32_767, -32_767]);
  expect(parseWav(withNote).data.length).toBe(2);
  // 2 is held at 1 before it is scaled. Unlike encodeWav, wavBytes takes -1 down to -32,768.
  expect([...new Int16Array(wavBytes({ rate: 1, data: new Float32Array([2, -1]) }).slice(44).buffer)]).toEqual([
    32_767, -32_768,
  ]);
});

function sine(rate: number, hertz: number, seconds = 0.2, amplitude = 0.5): MonoPcm {
  return {
    rate,
    data: Float32Array.from(
      { length: rate * seconds },
      (_, at) => amplitude * Math.sin((2 * Math.PI * hertz * at) / rate),
    ),
  };
}

test('a tone is the same at another rate, and one that the new rate cannot hold is gone', () => {
  for (const rate of [16_000, 22_050, 24_000, 44_100, 96_000]) {
    const { data } = resample(sine(rate, 440), 48_000);
    const wanted = sine(48_000, 440).data;
    expect(data.length).toBe(wanted.length);
    // Near the ends the filter has samples on one side only, so 500 are left out at each. The
    // index into `wanted` is moved by as many.
    const worst = data
      .slice(500, -500)
      .reduce((most, sample, at) => Math.max(most, Math.abs(sample - wanted[at + 500]!)), 0);
    expect(worst, `from ${rate}`).toBeLessThan(0.002);
  }
  // At 16,000 hertz nothing above 8000 can be held. Unfiltered, the tone would come back as a
  // false one at 1000.
  const gone = resample(sine(48_000, 15_000), 16_000).data.slice(200, -200);
  expect(Math.max(...gone.map(Math.abs))).toBeLessThan(0.02);
});

test('speech is as loud as other speech, and a track holds its clips', () => {
  const rms = ({ data }: MonoPcm) => Math.sqrt(data.reduce((sum, one) => sum + one * one, 0) / data.length);
  // The sine has an rms of about 0.0071, so the gain is about 14. The peak then reaches 0.14, far
  // below the limit of 0.89, and the target is met.
  expect(rms(evenLoudness(sine(8000, 100, 1, 0.01)))).toBeCloseTo(0.1, 3);
  const silence = { rate: 8000, data: new Float32Array(9) };
  expect(evenLoudness(silence)).toBe(silence);
  const track = new TrackBuilder(8000, 4);
  const clip = { rate: 8000, data: Float32Array.of(0.5, 0.25, 0.25) };
  track.place(0, clip);
  // At sample 2 the clips overlap, 0.25 + 0.5 = 0.75, and the last sample of the second clip falls
  // past the end.
  track.place(2, clip);
  expect([...track.build().data]).toEqual([0.5, 0.25, 0.75, 0.25]);
  expect(() => track.place(0, { ...clip, rate: 1 })).toThrow('rate mismatch');
});

test.each(MOTION_SOUNDS)('"%s" is short, never too loud, and the same each time', (id) => {
  const samples = motionSoundSamples(id);
  expect(samples.length / MOTION_SOUND_RATE).toBeLessThan(1.2);
  expect(Math.max(...samples.map(Math.abs))).toBeLessThanOrEqual(0.8);
  // Two calls must agree sample for sample, so any noise in a sound has to come from a fixed seed.
  expect(samples).toEqual(motionSoundSamples(id));
  expect(parseWav(motionSoundWav(id)).data.length).toBe(samples.length);
});
