// An explainer as a text to read: its title, then scene by scene what is shown and said.

import { motionRoot } from '#shared/motion/dom/motion-page.ts';
import { scriptFromPage } from '#shared/motion/explainer/dom/script-from-page.ts';
import type { ExplainerScript } from '#shared/motion/explainer/script.ts';
import { oneLine } from '#shared/text/one-line.ts';

export interface ExplainerTranscript {
  title: string;
  lang: string;
  text: string;
  /** How many of them say or show something. */
  scenes: number;
}

/** Null for a page that is no explainer, or one without a word. */
export function explainerTranscript(html: string): ExplainerTranscript | null {
  const script = scriptOf(html);
  const title = clean(script?.title);
  const blocks: string[] = [];
  for (const scene of script?.scenes ?? []) {
    const name = clean(scene.title);
    const points = (scene.points ?? []).map((point) => clean(typeof point === 'string' ? point : point?.text));
    const lines = [...points.filter(Boolean).map((point) => `- ${point}`), clean(scene.narration)].filter(
      Boolean,
    );
    if (!name && lines.length === 0) continue;
    blocks.push([`${blocks.length + 1}.${name && ` ${name}`}`, ...lines].join('\n'));
  }
  if (blocks.length === 0) return null;
  const text = `${[title, ...blocks].join('\n\n').trim()}\n`;
  return { title, lang: script?.lang || 'en', text, scenes: blocks.length };
}

export function scriptOf(html: string): ExplainerScript | null {
  const root = motionRoot(new DOMParser().parseFromString(html, 'text/html'));
  try {
    return root && scriptFromPage(root);
  } catch {
    return null;
  }
}

function clean(text: unknown): string {
  return typeof text === 'string' ? oneLine(text) : '';
}
