// Copies a scene of an explainer. The copy is an operation like any other: whoever wants it, makes it.
import { markupOf } from '../../page/dom/one-element.ts';
import type { MotionOp } from '../scene-operations.ts';
import { SCENE_ATTR } from './clean-pieces.ts';
import { ART_ATTR, cardOf, cardsOf, readMotionData, TEXT_ATTR } from './motion-page.ts';

/** The copy stands right behind its scene. `restamp` gives the new card element ids of its own. */
export function copySceneOp(
  root: HTMLElement,
  id: string,
  restamp: (card: HTMLElement) => void,
): Extract<MotionOp, { t: 'insert' }> | null {
  const card = cardOf(root, id);
  const data = readMotionData(root);
  const index = data?.scenes.findIndex((scene) => scene?.id === id) ?? -1;
  if (!card || !data || index < 0) return null;
  const newId = freshSceneId(root, id);
  const copy = card.cloneNode(true) as HTMLElement;
  restamp(copy);
  copy.setAttribute(SCENE_ATTR, newId);
  const was = `scenes.${index}.`;
  for (const el of [copy, ...copy.querySelectorAll(`[${TEXT_ATTR}]`)]) {
    const path = el.getAttribute(TEXT_ATTR);
    if (path?.startsWith(was))
      el.setAttribute(TEXT_ATTR, `scenes.${data.scenes.length}.${path.slice(was.length)}`);
  }
  for (const el of copy.querySelectorAll(`[${ART_ATTR}]`)) el.setAttribute(ART_ATTR, newId);
  return {
    t: 'insert',
    html: markupOf(copy),
    before: card.nextElementSibling?.getAttribute(SCENE_ATTR) ?? null,
    scene: { ...structuredClone(data.scenes[index]!), id: newId },
  };
}

/** "intro-2" for "intro", or the first number behind it that no scene has. */
export function freshSceneId(root: HTMLElement, base: string): string {
  const scenes = readMotionData(root)?.scenes ?? [];
  const used = new Set([
    ...cardsOf(root).map((card) => card.getAttribute(SCENE_ATTR)),
    ...scenes.map(({ id }) => id),
  ]);
  const stem =
    (base || 'scene')
      .replace(/-\d+$/, '')
      .replace(/[^A-Za-z0-9_-]+/g, '-')
      .slice(0, 48) || 'scene';
  for (let number = 2; number <= 999; number++) if (!used.has(`${stem}-${number}`)) return `${stem}-${number}`;
  return `${stem}-${Date.now().toString(36)}`;
}
