// Reads a script aloud with eSpeak NG, where the computer has it. Each turn is kept as a clip, so that a changed script is only
// spoken where it has changed.
import { spawnSync } from 'node:child_process';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { registerMp3Encoder } from '@mediabunny/mp3-encoder';
import {
  AudioSample,
  AudioSampleSource,
  BufferTarget,
  canEncodeAudio,
  Mp3OutputFormat,
  Output,
} from 'mediabunny';
import { leafOf } from '#shared/files/drive-path.ts';
import { type AudioProject, NARRATOR } from '#shared/motion/audio/audio-project.ts';
import { castOf, clipKeys } from '#shared/motion/audio/edit-project.ts';
import type { MonoPcm } from '#shared/motion/sound/mono-pcm.ts';
import { evenLoudness, resample } from '#shared/motion/sound/resample.ts';
import { trimSilence } from '#shared/motion/sound/trim.ts';
import { parseWav, wavBytes } from '#shared/motion/sound/wav.ts';
import { castRoles } from '#shared/page/making/cast-roles.ts';
import { AudioEngine } from '../../desktop/main/device-ai/speech/audio-engine.ts';
import type { LocalStore } from '../../desktop/main/workspace/local-store.ts';

const RATE = 24_000;
const BITRATE = 64_000;
const BETWEEN_TURNS = 0.35;
const SPEAKER = fileURLToPath(
  new URL('../../desktop/main/device-ai/speech/espeak-program.ts', import.meta.url),
);

/**
 * Undefined until somebody first asks, then null or the one engine for the whole process.
 */
let engine: AudioEngine | null | undefined;

/** Null where nothing speaks. */
export function serviceVoice(): AudioEngine | null {
  // `spawnSync` holds up the process, so it runs on the first call alone. A missing program has
  // the status null, which isn't 0. What was found stays until a restart.
  const hasSpeech = engine === undefined && spawnSync('espeak-ng', ['--version']).status === 0;
  engine ??= hasSpeech
    ? new AudioEngine({
        outDir: join(tmpdir(), 'lx-service-speech'),
        logger: console,
        settings: { espeak: 'espeak-ng' },
        binaryPath: process.execPath,
        launchArgs: [SPEAKER],
      })
    : null;
  return engine;
}

/** Until somebody speaks again. */
export async function endVoice(): Promise<void> {
  engine?.stop();
}

export interface SpokenProject {
  mp3: Uint8Array;
  seconds: number;
  /**
   * Has the same indexes as `project.turns`.
   */
  clips: (string | null)[];
  recorded: number;
  reused: number;
}

/**
 * Goes through the turns in order and collects samples at `RATE`, from a kept clip or newly
 * spoken, then joins them and encodes the whole once. Clips are written as they are made, so if a
 * later turn fails, the earlier ones are there for the next try.
 */
export async function speakProject(
  voice: AudioEngine,
  store: LocalStore,
  project: AudioProject,
  audioKey: string,
): Promise<SpokenProject> {
  const roles = castRoles(castOf(project));
  const clips = clipKeys(project, audioKey);
  const parts: Float32Array[] = [];
  let [recorded, reused] = [0, 0];
  for (const [at, turn] of project.turns.entries()) {
    if ('pause' in turn) {
      // New arrays are filled with zeros, which is silence: one second is 24,000 samples.
      parts.push(new Float32Array(turn.pause * RATE));
      continue;
    }
    const kept = await store.appPath('audio-clips', leafOf(clips[at]!));
    // A clip that can't be read counts as not kept, and its turn is spoken.
    let clip = await readFile(kept).then(parseWav, () => null);
    if (clip) reused++;
    else {
      recorded++;
      const role = roles[(turn.speaker ?? NARRATOR).toLowerCase()] ?? 'woman-1';
      const { path } = await voice.speak(turn.text, project.lang || 'en', 'espeak', role);
      // The clip is kept in its finished form. Reused ones are joined as they are, so what is
      // stored has to be at `RATE` already.
      clip = evenLoudness(resample(trimSilence(parseWav(await readFile(path))), RATE));
      await rm(path, { force: true });
      await mkdir(dirname(kept), { recursive: true });
      await writeFile(kept, wavBytes(clip));
    }
    // Goes before a spoken turn unless it opens the recording, so a pause of 1 second before a
    // line lasts 1.35 in all.
    if (parts.length > 0) parts.push(new Float32Array(BETWEEN_TURNS * RATE));
    parts.push(clip.data);
  }
  // The full length is needed first, as a typed array can't grow.
  const data = new Float32Array(parts.reduce((sum, part) => sum + part.length, 0));
  let end = 0;
  for (const part of parts) {
    data.set(part, end);
    end += part.length;
  }
  return { mp3: await mp3Of({ rate: RATE, data }), seconds: data.length / RATE, clips, recorded, reused };
}

async function mp3Of({ rate, data }: MonoPcm): Promise<Uint8Array> {
  // Registers the encoder just where the platform brings none for MP3.
  if (!(await canEncodeAudio('mp3'))) registerMp3Encoder();
  const target = new BufferTarget();
  const output = new Output({ format: new Mp3OutputFormat(), target });
  const source = new AudioSampleSource({ codec: 'mp3', bitrate: BITRATE });
  output.addAudioTrack(source);
  await output.start();
  // Hands over one second at a time: 60,000 samples go as 24,000, 24,000 and 12,000, starting at
  // 0, 1 and 2 seconds.
  for (let at = 0; at < data.length; at += rate) {
    const sample = new AudioSample({
      data: data.slice(at, at + rate),
      format: 'f32',
      numberOfChannels: 1,
      sampleRate: rate,
      timestamp: at / rate,
    });
    // Waiting here lets the encoder keep up, so samples don't pile up in memory.
    await source.add(sample);
    sample.close();
  }
  await output.finalize();
  // The buffer is null until `finalize` is done.
  return new Uint8Array(target.buffer!);
}
