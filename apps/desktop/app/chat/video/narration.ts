// What is said in the scenes of a film, and hearing a line of it.
import type { NarrationMode, Storyboard } from '#shared/motion/video/storyboard.ts';
import { detectTextLanguage } from '#shared/text/text-language.ts';
import { createLogger } from '../../core/log/logger.ts';
import { detectLocale } from '../../core/words/translate.ts';
import type { SlidesVideoApi } from './slides-video-api.ts';

export interface NarrationTexts {
  notes?: string;
  draft?: string;
  text?: string;
}

const LONGEST_LINE = 280;

const log = createLogger('slides-video');

/** A scene that isn't there changes nothing. */
export function setNarration(
  storyboard: Storyboard,
  sceneId: string,
  mode: NarrationMode,
  { notes, draft, text }: NarrationTexts = {},
): Storyboard {
  const at = storyboard.scenes.findIndex(({ id }) => id === sceneId);
  const scene = storyboard.scenes[at];
  if (!scene) return storyboard;
  const present = scene.narration.text;
  const said = { silent: '', notes: notes ?? '', draft: draft ?? present, own: text ?? present }[mode];
  return { ...storyboard, scenes: storyboard.scenes.with(at, { ...scene, narration: { mode, text: said } }) };
}

/**
 * With a voice for the language of the words that are said. Where these are too few to tell, it is that of the pages that are shown; pictures
 * have none, and take the window's.
 */
export function withVoiceForWords(storyboard: Storyboard): Storyboard {
  const { scenes, voice } = storyboard;
  const said = scenes.flatMap(({ include, narration }) => (include ? narration.text : []));
  const isOfPictures = scenes.every(({ visual }) => visual.kind === 'image');
  const lang = detectTextLanguage(said.join('\n')) ?? (isOfPictures ? detectLocale() : voice.lang);
  return { ...storyboard, voice: { ...voice, lang } };
}

/** The first sentence. */
export function lineOf(narration: string): string {
  const text = narration.trim();
  return (/^.*?[.!?。！？](?=\s)/s.exec(text)?.[0] ?? text).slice(0, LONGEST_LINE);
}

export interface Hearing {
  /** Only the line that was asked for last is heard. */
  hear(storyboard: Storyboard, sceneId: string, narration: string): Promise<void>;
  stop(): void;
}

/** `mark` is told which scene is heard; null when none is. */
export function createHearing(
  api: Pick<SlidesVideoApi, 'audition'>,
  mark: (sceneId: string | null) => void,
): Hearing {
  let newest = 0;
  let release = () => {};

  function stop(): void {
    newest++;
    release();
    release = () => {};
    mark(null);
  }

  async function hear(storyboard: Storyboard, sceneId: string, narration: string): Promise<void> {
    const line = lineOf(narration);
    const scene = storyboard.scenes.find(({ id }) => id === sceneId);
    const source = storyboard.sources.find(({ id }) => id === scene?.sourceId);
    if (!line || !source) return;
    stop();
    const own = newest;
    mark(sceneId);
    const end = () => own === newest && stop();
    try {
      const { role, lang } = withVoiceForWords(storyboard).voice;
      const sound = await api.audition(line, role, lang, source.path);
      if (own !== newest) return;
      const address = URL.createObjectURL(sound);
      const player = new Audio(address);
      release = () => {
        player.pause();
        URL.revokeObjectURL(address);
      };
      player.onended = end;
      await player.play();
    } catch (error) {
      if (own !== newest) return;
      log.warn('audition failed', String(error).slice(0, 120));
      end();
    }
  }

  return { hear, stop };
}
