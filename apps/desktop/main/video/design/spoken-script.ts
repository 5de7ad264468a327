// Asks a model to say drafted narration as a narrator would. A line that brings a number which nobody has written, or that
// is no plain speech, is left aside, and the draft stays.

import { firstJson } from '#shared/device-ai/first-json.ts';
import type { InventoryBox } from '#shared/motion/video/inventory.ts';
import type { Storyboard } from '#shared/motion/video/storyboard.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { numbersIn } from '../plan/mentions.ts';
import {
  entriesOf,
  hasItem,
  type Inventories,
  type ModelTask,
  shortened,
  slideOf,
  videoLine,
} from './model-task.ts';

/**
 * What is known about one scene: its lines on screen and the draft that is to be said better.
 */
export interface ScriptScene {
  sceneId: string;
  onScreen: string[];
  draft: string;
}

const MAX_SCRIPT_SCENES = 12;
const MAX_SCRIPT_CHARS = 1200;

/**
 * Takes included scenes with a draft that isn't blank. Where no slide is found, the draft itself
 * serves as the text on screen; a slide whose boxes hold no text leaves its scene out.
 */
export function draftScenes({ scenes }: Storyboard, inventories: Inventories): ScriptScene[] {
  return scenes
    .flatMap((scene): ScriptScene[] => {
      const draft = oneLine(scene.narration.text);
      if (!scene.include || scene.narration.mode !== 'draft' || !draft) return [];
      const boxes = slideOf(scene, inventories)?.boxes.filter(({ text }) => text.trim());
      const onScreen = boxes ? boxes.map(boxLine) : [`- (text) ${shortened(draft, 900)}`];
      return onScreen.length ? [{ sceneId: scene.id, onScreen, draft }] : [];
    })
    .slice(0, MAX_SCRIPT_SCENES);
}

export function boxLine(box: InventoryBox): string {
  const kinds = {
    equation: 'formula',
    chart: 'chart',
    table: 'table',
    heading: 'heading',
    'list-item': 'list',
  };
  // The order of kinds decides, as the first one present wins: a box with a chart and a heading is
  // called a chart.
  const what = Object.entries(kinds).find(([kind]) => hasItem(box, kind))?.[1] ?? 'text';
  return `- (${what}) ${shortened(box.text, 400)}`;
}

export function spokenScriptTask(storyboard: Storyboard, inventories: Inventories): ModelTask | null {
  const scenes = draftScenes(storyboard, inventories);
  if (!scenes.length) return null;
  const lines = scenes.flatMap(({ sceneId, onScreen, draft }) => [
    `<scene id="${sceneId}">`,
    'on screen:',
    ...onScreen,
    `draft: ${shortened(draft, 900)}`,
    '</scene>',
  ]);
  return { task: [videoLine(storyboard), ...lines].join('\n'), scenes: scenes.map(({ sceneId }) => sceneId) };
}

/**
 * Returns the line tidied to one row, or null. It needs two letters together, in whatever script,
 * no angle or curly brackets, and no number that isn't in the asked text. A number may be left out
 * but not added.
 */
export function checkSpoken(narration: unknown, asked: string): string | null {
  if (typeof narration !== 'string') return null;
  const line = oneLine(narration);
  if (line.length < 2 || line.length > MAX_SCRIPT_CHARS || !/\p{L}{2}/u.test(line) || /[<>{}]/.test(line))
    return null;
  const known = new Set(numbersIn(asked).map(({ value }) => value));
  return numbersIn(line).every(({ value }) => known.has(value)) ? line : null;
}

export function readSpokenScript(
  reply: string,
  storyboard: Storyboard,
  inventories: Inventories,
): Map<string, string> {
  // Numbers are checked against the cut lines on screen plus the whole draft, so a number beyond a
  // box's first 400 characters counts just when the draft has it too.
  const asked = new Map(
    draftScenes(storyboard, inventories).map(({ sceneId, onScreen, draft }) => [
      sceneId,
      [...onScreen, draft].join('\n'),
    ]),
  );
  const spoken = new Map<string, string>();
  for (const { scene, narration } of entriesOf(firstJson(reply), 'scenes')) {
    const text = asked.get(String(scene));
    // The first line that passes is kept for its scene; one that fails leaves the place to a later
    // entry.
    const line = text !== undefined && !spoken.has(String(scene)) ? checkSpoken(narration, text) : null;
    if (line) spoken.set(String(scene), line);
  }
  return spoken;
}

/**
 * Copies the storyboard and leaves the given one unchanged. Scenes without a new line stay the
 * same objects, and a new text keeps the narration's mode.
 */
export function withSpokenScript(storyboard: Storyboard, spoken: ReadonlyMap<string, string>): Storyboard {
  return {
    ...storyboard,
    scenes: storyboard.scenes.map((scene) => {
      const text = spoken.get(scene.id);
      return text === undefined ? scene : { ...scene, narration: { ...scene.narration, text } };
    }),
  };
}
