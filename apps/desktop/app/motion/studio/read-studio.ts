// An explainer's page as the studio shows it: its scenes in the order of their cards, each with its texts.
import { SCENE_ATTR } from '#shared/motion/dom/clean-pieces.ts';
import {
  cardsOf,
  motionRoot,
  NARRATION_ATTR,
  readMotionData,
  TEXT_ATTR,
  VOICE_ATTR,
} from '#shared/motion/dom/motion-page.ts';
import type { ExplainerScene } from '#shared/motion/explainer/script.ts';
import type { StudioField } from './fields.ts';

export interface StudioModel {
  /** The title of the whole explainer; null when the page doesn't show it. */
  title: StudioField | null;
  lang: string;
  theme: string;
  /** Its lines are spoken, as far as they have been recorded. */
  narration: boolean;
  /** The id of the voice. */
  voice: string;
  scenes: StudioScene[];
}

export interface StudioScene {
  id: string;
  /** Its place in the page's data, which isn't its place in the film. */
  index: number;
  /** What it shows: "diagram" for a drawn picture. */
  visualKind: string | null;
  /** The scene whose picture it shows. */
  ref?: string;
  /** The act that directs it. */
  director?: string;
  /** What was recorded for it, and whether that still says the written words. */
  clip?: { isCurrent: boolean };
  hold?: number;
  fields: StudioField[];
  narration: StudioField | null;
}

/** Null for a page that is no explainer, or a broken one. */
export function readStudio(doc: Document, narrationHash: (narration: string) => string): StudioModel | null {
  const root = motionRoot(doc);
  const data = root && readMotionData(root);
  if (!root || !data) return null;
  const acts = actsOf(data.director);
  const scenes = cardsOf(root).flatMap((card): StudioScene[] => {
    const id = card.getAttribute(SCENE_ATTR)!;
    const index = data.scenes.findIndex((scene) => scene?.id === id);
    if (index < 0) return [];
    const scene = data.scenes[index] as unknown as ExplainerScene;
    const act = acts.find(({ scenes }) => scenes.includes(id));
    const texts = textsIn(card);
    if (act && act.scenes[0] === id) texts.push(...directedTexts(root, act.at, texts));
    const spoken = `scenes.${index}.narration`;
    const narration =
      texts.find(({ path }) => path === spoken) ??
      (typeof scene.narration === 'string' ? { path: spoken, value: scene.narration } : null);
    const { visual, hold } = scene;
    const clips = scene.clips as { for?: unknown; src?: unknown } | null | undefined;
    return [
      {
        id,
        index,
        narration,
        visualKind: typeof visual?.kind === 'string' ? visual.kind : null,
        fields: texts.filter(({ path }) => path !== spoken),
        ...(typeof visual?.ref === 'string' && { ref: visual.ref }),
        ...(act && { director: act.id }),
        ...(clips?.src ? { clip: { isCurrent: clips.for === narrationHash(narration?.value ?? '') } } : {}),
        ...(typeof hold === 'number' && { hold }),
      },
    ];
  });
  return {
    title: textsIn(root).find(({ path }) => path === 'title') ?? null,
    lang: typeof data.lang === 'string' ? data.lang : doc.documentElement.lang || 'en',
    theme: typeof data.theme === 'string' ? data.theme : 'paper',
    narration: root.getAttribute(NARRATION_ATTR) !== 'off',
    voice: root.getAttribute(VOICE_ATTR) ?? '',
    scenes,
  };
}

interface Act {
  id: string;
  at: number;
  scenes: unknown[];
}

function actsOf(director: unknown): Act[] {
  const { acts } = Object(director) as { acts?: unknown };
  if (!Array.isArray(acts)) return [];
  return acts.map((act, at) => {
    const { id, scenes } = Object(act) as { id?: unknown; scenes?: unknown };
    return { id: String(id), at, scenes: Array.isArray(scenes) ? scenes : [] };
  });
}

/** The texts of an act stand wherever the page shows them; they are written in the act's first scene. */
function directedTexts(root: Element, act: number, known: readonly StudioField[]): StudioField[] {
  const paths = new Set(known.map(({ path }) => path));
  return textsIn(root).filter(({ path }) => path.startsWith(`director.acts.${act}.T.`) && !paths.has(path));
}

/** A text that is shown twice is one text. */
function textsIn(part: Element): StudioField[] {
  const texts = new Map<string, string>();
  for (const el of part.querySelectorAll(`[${TEXT_ATTR}]`)) {
    const path = el.getAttribute(TEXT_ATTR)!;
    if (!texts.has(path)) texts.set(path, el.textContent);
  }
  return [...texts].map(([path, value]) => ({ path, value }));
}
