// Puts spoken pieces and pauses together into one recording.
import { registerAacEncoder } from '@mediabunny/aac-encoder';
import {
  AudioSample,
  AudioSampleSource,
  BufferTarget,
  canEncodeAudio,
  Mp4OutputFormat,
  Output,
} from 'mediabunny';

const BITRATE = 96_000;
/** Samples that are handed over at once. */
const BLOCK = 2 ** 15;

export interface Sound {
  samples: Int16Array;
  rate: number;
}

/** Of a mono WAV file with 16 bits a sample; of several channels, the first one is heard. */
export function readWav(file: Buffer): Sound {
  let rate = 0;
  let channels = 1;
  for (let at = 12; at + 8 <= file.length; ) {
    const name = file.toString('latin1', at, at + 4);
    const start = at + 8;
    // A program that writes as it speaks doesn't know the length.
    const length = Math.min(file.readUInt32LE(at + 4), file.length - start);
    if (name === 'fmt ') {
      channels = file.readUInt16LE(start + 2);
      rate = file.readUInt32LE(start + 4);
      if (file.readUInt16LE(start + 14) !== 16) throw new Error('WAV without 16 bits a sample');
    }
    if (name === 'data' && rate > 0) {
      const samples = new Int16Array(Math.floor(length / 2 / channels));
      for (let n = 0; n < samples.length; n++) samples[n] = file.readInt16LE(start + n * 2 * channels);
      return { samples, rate };
    }
    at = start + length + (length % 2);
  }
  throw new Error('Not a WAV file');
}

/** Numbers are pauses, in seconds. */
export async function makeM4a(parts: readonly (Sound | number)[]): Promise<{ bytes: Uint8Array; sec: number }> {
  const rate = parts.find((part) => typeof part !== 'number')?.rate ?? 24_000;
  if (!(await canEncodeAudio('aac'))) registerAacEncoder();
  const output = new Output({ format: new Mp4OutputFormat(), target: new BufferTarget() });
  const source = new AudioSampleSource({ codec: 'aac', bitrate: BITRATE });
  output.addAudioTrack(source);
  await output.start();
  let written = 0;
  for (const part of parts) {
    const samples = typeof part === 'number' ? new Int16Array(Math.round(part * rate)) : atRate(part, rate);
    for (let at = 0; at < samples.length; at += BLOCK) {
      const data = samples.slice(at, at + BLOCK);
      const sample = new AudioSample({
        data,
        format: 's16',
        numberOfChannels: 1,
        sampleRate: rate,
        timestamp: written / rate,
      });
      written += data.length;
      await source.add(sample);
      sample.close();
    }
  }
  await output.finalize();
  return { bytes: new Uint8Array(output.target.buffer!), sec: written / rate };
}

/** Voices of different engines can differ in it. */
function atRate({ samples, rate }: Sound, wanted: number): Int16Array {
  if (rate === wanted) return samples;
  const length = Math.floor((samples.length * wanted) / rate);
  return Int16Array.from({ length }, (_, n) => {
    const place = (n * rate) / wanted;
    const from = Math.floor(place);
    const before = samples[from]!;
    return before + ((samples[from + 1] ?? before) - before) * (place - from);
  });
}
