// Asks a model how the slides without motion of their own should move while they are spoken of, and keeps of its answer
// only what these slides can do.

import { firstJson } from '#shared/device-ai/first-json.ts';
import { MOTION_TRANSITIONS } from '#shared/motion/transitions.ts';
import type { InventoryBox, InventorySlide } from '#shared/motion/video/inventory.ts';
import type { Storyboard } from '#shared/motion/video/storyboard.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { numbersIn } from '../plan/mentions.ts';
import { partsOf } from '../plan/spoken-text.ts';
import { DESIGN_EFFECTS, DESIGN_TRANSITIONS, type DesignEffect, EFFECT } from './design-effects.ts';
import {
  entriesOf,
  hasItem,
  type Inventories,
  type ModelTask,
  shortened,
  slideOf,
  videoLine,
} from './model-task.ts';

export interface StillSlide {
  sceneId: string;
  slide: InventorySlide;
  narration: string;
}

/**
 * One movement of one box. byParagraph brings the box in part by part, and checkDesign grants it
 * to entrances alone.
 */
export interface DesignStep {
  box: string;
  effect: string;
  byParagraph: boolean;
  /** The words of the narration at which it happens. */
  cue: string;
}

/**
 * What checkDesign lets through; transition is null when the slide has its own or none of the
 * offered ones was chosen.
 */
export interface MotionDesign {
  steps: DesignStep[];
  transition: string | null;
}

/**
 * Still slides beyond this number are neither described to the model nor accepted in its answer,
 * because both sides go through stillSlides.
 */
export const MAX_SLIDES_PER_ASK = 12;
export const MAX_DESIGN_STEPS = 8;
/** A box that covers so much of the slide is its ground, and doesn't come in. */
const SLIDE_SIZED_AREA = 0.8;

/**
 * Picks the scenes that are included, want suggested motion and show a slide with boxes but no
 * animation. It depends on nothing but its arguments, so the task and the reader of the reply
 * arrive at the same scenes.
 */
export function stillSlides({ scenes }: Storyboard, inventories: Inventories): StillSlide[] {
  return scenes
    .flatMap((scene): StillSlide[] => {
      const slide = slideOf(scene, inventories);
      const isStill = scene.include && scene.motion === 'suggested' && slide && slide.boxes.length > 0;
      if (!isStill || isAnimated(slide)) return [];
      return [{ sceneId: scene.id, slide, narration: scene.narration.text }];
    })
    .slice(0, MAX_SLIDES_PER_ASK);
}

/**
 * Gives the model one line for a box, led by the id that its answer has to repeat. The rect holds
 * fractions of the slide: x 0.1 and w 0.5 read "at left 10%" and "50% wide".
 */
export function describeBox(box: InventoryBox): string {
  const { id, rect, text } = box;
  const figures = numbersIn(text).length ? ', has numbers' : '';
  const share = (part: number) => `${Math.round(part * 100)}%`;
  const place = `at left ${share(rect.x)}, top ${share(rect.y)}, ${share(rect.w)} wide, ${share(rect.h)} tall`;
  return `${id} ${whatIs(box)}${figures} ${place}${text.trim() ? `: "${shortened(text, 220)}"` : ''}`;
}

/**
 * Null means that there is nothing to ask. Otherwise the offered effects and transitions come
 * first, then the slides with their narration and boxes.
 */
export function motionDesignTask(storyboard: Storyboard, inventories: Inventories): ModelTask | null {
  const slides = stillSlides(storyboard, inventories);
  if (!slides.length) return null;
  const effects = DESIGN_EFFECTS.map(({ id, kind, needs, look }) => {
    return `- ${id} (${kind}${needs ? `, needs ${NEEDS[needs]}` : ''}): ${look}`;
  });
  const transitions = MOTION_TRANSITIONS.filter(({ id }) => DESIGN_TRANSITIONS.includes(id));
  const lines = [
    videoLine(storyboard),
    ...['<effects>', ...effects, '</effects>'],
    ...['<transitions>', ...transitions.map(({ id, look }) => `- ${id}: ${look}`), '</transitions>'],
    ...slides.flatMap(({ sceneId, slide, narration }) => [
      `<slide scene="${sceneId}" title="${shortened(slide.title, 120)}" transition="${slide.transition ? 'authored' : 'none'}">`,
      `narration: ${narration ? shortened(narration, 900) : '(silent)'}`,
      ...slide.boxes.map((box) => `- ${describeBox(box)}`),
      '</slide>',
    ]),
  ];
  return { task: lines.join('\n'), scenes: slides.map(({ sceneId }) => sceneId) };
}

/**
 * Reduces one slide's entry to steps that its boxes can carry. The answer may have any shape:
 * fields are turned into strings and looked up, and what isn't found is passed over. Null when
 * neither a step nor a transition is left.
 */
export function checkDesign(answer: unknown, slide: InventorySlide): MotionDesign | null {
  if (!answer || typeof answer !== 'object' || isAnimated(slide)) return null;
  const steps: DesignStep[] = [];
  const done = new Map<string, DesignStep>();
  // Reads up to 16 entries to keep 8, so that a few unusable or repeated ones don't cost good
  // steps.
  for (const entry of entriesOf(answer, 'steps').slice(0, MAX_DESIGN_STEPS * 2)) {
    if (steps.length === MAX_DESIGN_STEPS) break;
    const box = slide.boxes.find(({ id }) => id === String(entry.box));
    const wanted = EFFECT.get(String(entry.effect));
    if (!box || !wanted) continue;
    const isEntrance = wanted.kind === 'entrance';
    // An effect that the box can't carry is replaced, not dropped: count-up on a box without
    // numbers becomes a fade-in, and an emphasis becomes a pulse.
    const effect = canCarry(box, wanted) ? wanted.id : isEntrance ? 'fade-in' : 'pulse';
    // Concerns entrances alone; a box as large as the slide may still be stressed.
    if (isEntrance && box.rect.w * box.rect.h >= SLIDE_SIZED_AREA) continue;
    // The key joins the kind and the box, so a box has at most one entrance and one emphasis.
    const earlier = done.get(`${isEntrance} ${box.id}`);
    if (earlier) {
      // A repeated entrance is taken as a wish for the rows to come one by one. This changes the
      // step already in the list, since the map and the list hold the same object.
      if (isEntrance && playsByPart(box)) earlier.byParagraph = true;
      continue;
    }
    // byParagraph has to be the value true; a string such as "true" doesn't count.
    const step = {
      box: box.id,
      effect,
      byParagraph: entry.byParagraph === true && isEntrance && playsByPart(box),
      cue: oneLine(String(entry.cue ?? '')).slice(0, 160),
    };
    done.set(`${isEntrance} ${box.id}`, step);
    steps.push(step);
  }
  const chosen = String((answer as { transition?: unknown }).transition);
  const transition = !slide.transition && DESIGN_TRANSITIONS.includes(chosen) ? chosen : null;
  return steps.length || transition ? { steps, transition } : null;
}

/**
 * Needs the storyboard and inventories that the task was made from, since the scenes asked about
 * are worked out again here.
 */
export function readMotionDesign(
  reply: string,
  storyboard: Storyboard,
  inventories: Inventories,
): Map<string, MotionDesign> {
  const asked = new Map(stillSlides(storyboard, inventories).map(({ sceneId, slide }) => [sceneId, slide]));
  const designs = new Map<string, MotionDesign>();
  for (const entry of entriesOf(firstJson(reply), 'slides')) {
    const scene = String(entry.scene);
    const slide = asked.get(scene);
    // The first usable design for a scene stands. An entry that comes to nothing leaves room for a
    // later one.
    const design = slide && !designs.has(scene) ? checkDesign(entry, slide) : null;
    if (design) designs.set(scene, design);
  }
  return designs;
}

const NEEDS = { number: 'a number', drawing: 'a drawing or chart', text: 'words' };

/** The player counts a heading among a box's parts, so a box with one plays whole. */
export function playsByPart(box: InventoryBox): boolean {
  return partsOf(box).length >= 2 && !hasItem(box, 'heading');
}

function isAnimated({ groups, boxes }: InventorySlide): boolean {
  return groups.length > 0 || boxes.some(({ animated }) => animated);
}

/**
 * An effect without needs, or with one not named here, suits every box.
 */
function canCarry(box: InventoryBox, { needs }: DesignEffect): boolean {
  if (needs === 'text') return Boolean(box.text.trim());
  if (needs === 'number') return numbersIn(box.text).length > 0;
  return needs !== 'drawing' || hasItem(box, 'chart', 'figure', 'image');
}

/**
 * The first kind that fits names the box, so the order matters: a chart with a heading is a chart,
 * and a heading followed by other parts is described by those parts.
 */
function whatIs(box: InventoryBox): string {
  const parts = partsOf(box);
  const rows = box.items.filter(({ kind }) => kind === 'list-item').length;
  if (hasItem(box, 'chart')) return 'chart';
  if (hasItem(box, 'table')) return 'table';
  if (hasItem(box, 'image', 'figure')) return box.text.trim() ? 'picture with words' : 'picture';
  if (hasItem(box, 'heading') && !parts.length) return 'heading';
  if (rows >= 2) return `list of ${rows} items`;
  if (parts.length >= 2) return `${parts.length} paragraphs`;
  return hasItem(box, 'quote') ? 'quote' : 'text';
}
