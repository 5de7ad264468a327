// An explainer's page as what the player plays. Its cards give the order of the scenes, and their texts hold: somebody may
// have typed in them since the data were written.

import { SCENE_ATTR } from '#shared/motion/dom/clean-pieces.ts';
import { cardsOf, KIT_ATTR, readMotionData, TEXT_ATTR } from '#shared/motion/dom/motion-page.ts';
import { narrationHash } from '#shared/motion/explainer/narration-hash.ts';
import type { ExplainerScene, ExplainerScript } from '#shared/motion/explainer/script.ts';

/** Fails for a page whose data are missing or broken. */
export function scriptFromPage(root: Element): ExplainerScript {
  const page = root as HTMLElement;
  const data = readMotionData(page);
  if (!data) throw new Error('no explainer');
  for (const el of page.querySelectorAll(`[${TEXT_ATTR}]`)) {
    writeText(data, el.getAttribute(TEXT_ATTR) ?? '', el.textContent.trim());
  }
  const isNarrated = page.getAttribute('data-lxm-narration') !== 'off';
  const scenes = cardsOf(page).flatMap((card) => {
    const scene = data.scenes.find(({ id }) => id === card.getAttribute(SCENE_ATTR));
    return scene ? [withClip(scene as unknown as ExplainerScene, isNarrated)] : [];
  });
  const { title, lang, theme, director, worlds } = data as unknown as Partial<ExplainerScript>;
  return {
    v: 1,
    title: typeof title === 'string' ? title : '',
    lang: typeof lang === 'string' ? lang : page.ownerDocument.documentElement.lang || 'en',
    theme: typeof theme === 'string' ? theme : 'paper',
    scenes,
    ...(director ? { director } : {}),
    ...(worlds ? { worlds } : {}),
    ...(page.getAttribute(KIT_ATTR) === 'kit' ? { _kit3d: true } : {}),
  };
}

/** A clip belongs to the words that it says: other words are only shown. */
function withClip(
  { audio: _old, audioDur: _length, ...scene }: ExplainerScene,
  isNarrated: boolean,
): ExplainerScene {
  const { for: said, src, dur } = Object(scene.clips) as { for?: unknown; src?: unknown; dur?: unknown };
  const fits = isNarrated && typeof src === 'string' && said === narrationHash(scene.narration ?? '');
  return fits ? { ...scene, audio: src, ...(typeof dur === 'number' ? { audioDur: dur } : {}) } : scene;
}

/** Only over a text that is there. */
function writeText(data: object, path: string, text: string): void {
  const keys = path.split('.');
  const last = keys.pop() ?? '';
  let holder: unknown = data;
  for (const key of keys)
    holder =
      Object(holder) === holder && Object.hasOwn(holder as object, key)
        ? (holder as Record<string, unknown>)[key]
        : null;
  if (Object(holder) !== holder || !Object.hasOwn(holder as object, last)) return;
  const record = holder as Record<string, unknown>;
  if (typeof record[last] === 'string') record[last] = text;
}
