// Speaks a line of an explainer into an MP3 clip, where `espeak-ng` is installed.
import { spawn } from 'node:child_process';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { registerMp3Encoder } from '@mediabunny/mp3-encoder';
import {
  AudioSample,
  AudioSampleSource,
  BufferTarget,
  canEncodeAudio,
  Mp3OutputFormat,
  Output,
} from 'mediabunny';
import type { MonoPcm } from '#shared/motion/sound/mono-pcm.ts';
import { evenLoudness, resample } from '#shared/motion/sound/resample.ts';
import { trimSilence } from '#shared/motion/sound/trim.ts';
import { parseWav } from '#shared/motion/sound/wav.ts';

export interface SpokenLine {
  bytes: Uint8Array<ArrayBuffer>;
  seconds: number;
}

/**
 * Samples per second of each clip. The length in seconds is worked out from it too.
 */
const RATE = 24_000;
const VOICES: Readonly<Record<string, string>> = { 'warm-male': '+m3', 'warm-female': '+f3' };

/** Fails where nothing speaks, or not this language. */
export async function speakLine(text: string, lang: string, voice: string): Promise<SpokenLine> {
  // A folder for each call, so lines spoken at the same time don't overwrite each other's WAV
  // file.
  const folder = await mkdtemp(join(tmpdir(), 'lx-line-'));
  try {
    const file = join(folder, 'line.wav');
    // Keeps only the leading letters, in lower case: "en-GB" becomes "en". A tag that doesn't
    // begin with two letters falls back to English.
    const language = /^[a-z]{2,3}/i.exec(lang)?.[0].toLowerCase() ?? 'en';
    // A voice that isn't in the table adds nothing, which leaves the language's default voice.
    await speak(['-v', `${language}${VOICES[voice] ?? ''}`, '-s', '150', '-w', file, '--stdin'], text);
    const spoken = evenLoudness(resample(trimSilence(parseWav(await readFile(file))), RATE));
    // Measured after the silence is trimmed, and rounded to hundredths: 30,100 samples are 1.254
    // seconds and give 1.25.
    const seconds = Math.round((spoken.data.length / RATE) * 100) / 100;
    return { bytes: await mp3Of(spoken), seconds };
  } finally {
    // Runs after a failure as well, so no recording is left behind.
    await rm(folder, { recursive: true, force: true });
  }
}

function speak(how: readonly string[], text: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const child = spawn('espeak-ng', how, { stdio: ['pipe', 'ignore', 'ignore'] });
    // If the program is missing or ends early, writing to it fails too. Unheard, that error would
    // bring down the whole process; the two handlers below report the failure instead.
    child.stdin.on('error', () => {});
    child.stdin.end(text);
    child.on('error', reject);
    child.on('exit', (code) => (code === 0 ? resolve() : reject(new Error(`espeak-ng ended with ${code}`))));
  });
}

async function mp3Of({ rate, data }: MonoPcm): Promise<Uint8Array<ArrayBuffer>> {
  // The extra encoder is registered only where the platform has none for MP3.
  if (!(await canEncodeAudio('mp3'))) registerMp3Encoder();
  const target = new BufferTarget();
  const output = new Output({ format: new Mp3OutputFormat(), target });
  const source = new AudioSampleSource({ codec: 'mp3', bitrate: 32_000 });
  output.addAudioTrack(source);
  await output.start();
  const sample = new AudioSample({ data, format: 'f32', numberOfChannels: 1, sampleRate: rate, timestamp: 0 });
  await source.add(sample);
  sample.close();
  // The target's buffer is filled only once the output is finalized, so it can't be read earlier.
  await output.finalize();
  return new Uint8Array(target.buffer!);
}
