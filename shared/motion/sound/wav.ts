// WAV files: what a speech engine writes, as one channel of samples, and samples as a file with 16 bits each.
import type { MonoPcm } from './mono-pcm.ts';

/** Of the sounds that go with slides. */
export const MOTION_SOUND_RATE = 24_000;

/**
 * Walks through the chunks, keeps the format and the data, and averages the channels of each frame
 * into one sample. Throws when either chunk is missing or no reader fits the form.
 */
export function parseWav(bytes: Uint8Array): MonoPcm {
  // The bytes may be a part of a larger buffer, so their offset has to go along.
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const text = (at: number) => String.fromCharCode(...bytes.subarray(at, at + 4));
  if (bytes.length < 44 || text(0) !== 'RIFF' || text(8) !== 'WAVE') throw new Error('not a wav');
  let format: DataView | undefined;
  let data: DataView | undefined;
  for (let at = 12; at + 8 <= bytes.length; ) {
    const size = view.getUint32(at + 4, true);
    // A size that claims more than the file holds is cut to what is there. The next step then
    // leads past the end, and the loop stops.
    const body = new DataView(view.buffer, view.byteOffset + at + 8, Math.min(size, bytes.length - at - 8));
    if (text(at) === 'fmt ') format = body;
    if (text(at) === 'data') data = body;
    // Chunks begin at even places: one of a single byte takes 8 + 1 + 1 = 10.
    at += 8 + size + (size % 2);
  }
  if (!format || !data) throw new Error('wav without fmt or data');
  // The extended form keeps its real tag in the two bytes at 24, so the chunk must have at least
  // 26.
  const isExtended = format.getUint16(0, true) === 65_534 && format.byteLength >= 26;
  const tag = format.getUint16(isExtended ? 24 : 0, true);
  const channels = format.getUint16(2, true);
  const rate = format.getUint32(4, true);
  const bits = format.getUint16(14, true);
  if (channels < 1 || rate < 1000) throw new Error('bad wav format');
  const read = READERS[`${tag}/${bits}`];
  if (!read) throw new Error(`unsupported wav ${tag}/${bits}`);
  const width = bits / 8;
  // A frame that is cut off at the end is dropped: 10 bytes of 16-bit stereo, at 4 a frame, give 2
  // samples.
  const samples = new Float32Array(Math.floor(data.byteLength / (width * channels)));
  for (let frame = 0; frame < samples.length; frame++) {
    let sum = 0;
    for (let channel = 0; channel < channels; channel++)
      sum += read(data, (frame * channels + channel) * width);
    // The mean, not the sum, keeps the result within -1 to 1 when the channels are.
    samples[frame] = sum / channels;
  }
  return { rate, data: samples };
}

/**
 * Each side has its own factor, so both ends of the 16-bit range are reached, and -1 is read back
 * as exactly -1.
 */
export function wavBytes({ rate, data }: MonoPcm): Uint8Array<ArrayBuffer> {
  return written(data, rate, (sample) => sample * (sample < 0 ? 32_768 : 32_767));
}

/**
 * One factor for both sides keeps a wave symmetrical: 1 and -1 become 32,767 and -32,767.
 */
export function encodeWav(samples: Float32Array, rate = MOTION_SOUND_RATE): Uint8Array<ArrayBuffer> {
  return written(samples, rate, (sample) => sample * 32_767);
}

/** By format and bits. */
const READERS: Record<string, (data: DataView, at: number) => number> = {
  '3/32': (data, at) => data.getFloat32(at, true),
  '1/16': (data, at) => data.getInt16(at, true) / 32_768,
  '1/24': (data, at) => (data.getUint16(at, true) + data.getInt8(at + 2) * 65_536) / 8_388_608,
  '1/32': (data, at) => data.getInt32(at, true) / 2_147_483_648,
  '1/8': (data, at) => (data.getUint8(at) - 128) / 128,
};

/**
 * Writes a header of 44 bytes and then two bytes for each sample. `scale` gets samples already
 * held within -1 to 1 and must return what fits 16 bits.
 */
function written(
  samples: Float32Array,
  rate: number,
  scale: (sample: number) => number,
): Uint8Array<ArrayBuffer> {
  const size = samples.length * 2;
  const bytes = new Uint8Array(44 + size);
  const view = new DataView(bytes.buffer);
  const text = (at: number, word: string) => bytes.set(new TextEncoder().encode(word), at);
  text(0, 'RIFF');
  // Counts what follows this field: the whole file without its first 8 bytes.
  view.setUint32(4, 36 + size, true);
  // Eight letters for two fields; the blank belongs to the name of the chunk.
  text(8, 'WAVEfmt ');
  view.setUint32(16, 16, true);
  view.setUint16(20, 1, true);
  view.setUint16(22, 1, true);
  view.setUint32(24, rate, true);
  view.setUint32(28, rate * 2, true);
  view.setUint16(32, 2, true);
  view.setUint16(34, 16, true);
  text(36, 'data');
  view.setUint32(40, size, true);
  for (let at = 0; at < samples.length; at++) {
    // Held before scaling, because setInt16 wraps round: 32,768 would be written as -32,768, a
    // loud click.
    const sample = Math.min(1, Math.max(-1, samples[at] ?? 0));
    view.setInt16(44 + at * 2, Math.round(scale(sample)), true);
  }
  return bytes;
}
