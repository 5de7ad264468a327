// Speaks what is said in a film, phrase by phrase. Without a voice each phrase takes as long as it takes to read.
import { rm } from 'node:fs/promises';
import { spokenSeconds } from '#shared/motion/explainer/timing.ts';
import { splitPhrases } from '#shared/motion/sound/phrases.ts';
import type { StoryboardScene } from '#shared/motion/video/storyboard.ts';
import type { DeviceVoice, VideoSpeech } from '../voices.ts';
import type { NarratedPart } from './build-timeline.ts';
import type { FilmThread } from './film-thread.ts';

export interface Narrator {
  speech: VideoSpeech;
  voice: DeviceVoice;
}

/** The least that a caption stands. */
const SHORTEST_CAPTION = 1.2;

/**
 * Phrases are spoken strictly in order, each one awaited before the next begins. A spoken phrase
 * and a merely timed one come out in the same shape, with a text, a clip and samples; only the
 * clip is null without a narrator. A silent scene still gets its entry in the map, with an empty
 * list.
 */
export async function narrate(
  scenes: readonly Pick<StoryboardScene, 'id' | 'narration'>[],
  narrator: Narrator | null,
  thread: Pick<FilmThread, 'ask'>,
  { rate, signal, tell }: { rate: number; signal: AbortSignal; tell(done: number, total: number): void },
): Promise<Map<string, NarratedPart[]>> {
  const texts = scenes.map(({ id, narration }) => ({
    id,
    pieces: narration.mode === 'silent' ? [] : splitPhrases(narration.text),
  }));
  // Pauses aren't counted, because only a phrase with text moves the progress on. With them in the
  // total, done would never reach it.
  const total = texts.reduce((sum, { pieces }) => sum + pieces.filter((piece) => 'text' in piece).length, 0);
  const narrated = new Map<string, NarratedPart[]>();
  let done = 0;
  tell(done, total);
  for (const { id, pieces } of texts) {
    const parts: NarratedPart[] = [];
    for (const piece of pieces) {
      signal.throwIfAborted();
      if ('pause' in piece) parts.push(piece);
      else {
        // At a rate of 48,000, a phrase that is read in half a second still gets 1.2 × 48,000 =
        // 57,600 samples.
        parts.push({
          text: piece.text,
          ...(narrator
            ? await speak(piece.text, narrator, thread, rate, signal)
            : {
                clip: null,
                samples: Math.round(Math.max(SHORTEST_CAPTION, spokenSeconds(piece.text)) * rate),
              }),
        });
        tell(++done, total);
      }
    }
    narrated.set(id, parts);
  }
  return narrated;
}

async function speak(
  text: string,
  { speech, voice: { lang, family, voice } }: Narrator,
  thread: Pick<FilmThread, 'ask'>,
  rate: number,
  signal: AbortSignal,
): Promise<{ clip: number; samples: number }> {
  // The WAV file is needed only until the thread has read it into a clip, so it goes whether that
  // succeeds or fails. From then on the clip's number stands for the sound.
  const { path } = await speech.speak(text, lang, family, voice, { signal });
  try {
    return await thread.ask('clip', { path, rate });
  } finally {
    await rm(path, { force: true }).catch(() => {});
  }
}
