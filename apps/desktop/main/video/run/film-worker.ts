// The thread that does a film's heavy work beside the program's own: it takes pages apart, mixes the sound and writes the
// file. Spoken clips stay here, and are named by their number.
import { readFile } from 'node:fs/promises';
import type { MotionSound } from '#shared/motion/effects.ts';
import type { MonoPcm } from '#shared/motion/sound/mono-pcm.ts';
import { motionSoundSamples } from '#shared/motion/sound/motion-sounds.ts';
import { evenLoudness, resample } from '#shared/motion/sound/resample.ts';
import { TrackBuilder } from '#shared/motion/sound/track.ts';
import { trimSilence } from '#shared/motion/sound/trim.ts';
import { MOTION_SOUND_RATE, parseWav } from '#shared/motion/sound/wav.ts';
import type { VideoSource } from '#shared/motion/video/inventory.ts';
import { answerAsks } from '../../threads/asked-thread.ts';
import { type PreparedInput, prepareInputs } from '../render/prepare.ts';
import { deckRenderCopy, type RenderPlan } from '../render/render-copy.ts';
import type { Film } from './write-film.ts';

export interface SoundPlan {
  rate: number;
  /** In samples, as all places are. */
  length: number;
  clips: readonly { clip: number; start: number }[];
  sounds: readonly { id: MotionSound; start: number }[];
}

export interface FilmTasks {
  prepare: { task: readonly VideoSource[]; result: PreparedInput[] };
  copy: { task: { html: string; plan: RenderPlan }; result: string };
  /** Speech from a WAV file or from memory, at this rate and without its silent ends. */
  clip: {
    task: { path: string; rate: number } | { pcm: MonoPcm; rate: number };
    result: { clip: number; samples: number };
  };
  write: { task: Omit<Film, 'sound'> & { sound: SoundPlan }; result: null };
  /** The probe's record of a film. */
  probe: { task: string; result: string };
}

/** Beside speech. */
const SOUND_SHARE = 0.35;
const clips: MonoPcm[] = [];

answerAsks<FilmTasks>({
  prepare: async (sources) => prepareInputs(sources),
  copy: async ({ html, plan }) => deckRenderCopy(html, plan),

  async clip({ rate, ...given }) {
    const pcm = 'path' in given ? parseWav(await readFile(given.path)) : given.pcm;
    const clip = evenLoudness(resample(trimSilence(pcm), rate));
    return { clip: clips.push(clip) - 1, samples: clip.data.length };
  },

  async write({ sound, ...film }) {
    const { writeFilm } = await import('./write-film.ts');
    await writeFilm({ ...film, sound: mixed(sound) });
    return null;
  },

  async probe(path) {
    const { probeVideoFile } = await import('./probe.ts');
    return probeVideoFile(path);
  },
});

function mixed({ rate, length, clips: spoken, sounds }: SoundPlan): MonoPcm {
  const track = new TrackBuilder(rate, length);
  for (const { clip, start } of spoken) track.place(start, clips[clip]!);
  const made = new Map<MotionSound, MonoPcm>();
  for (const { id, start } of sounds) {
    const sound =
      made.get(id) ??
      resample(
        { rate: MOTION_SOUND_RATE, data: motionSoundSamples(id).map((sample) => sample * SOUND_SHARE) },
        rate,
      );
    made.set(id, sound);
    track.place(start, sound);
  }
  return track.build();
}
