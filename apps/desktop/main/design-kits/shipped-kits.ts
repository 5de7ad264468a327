// The design kits that come with the program. Each is a folder with its colours and typefaces, its styles, the layouts of its
// slides, and the words that it is shown with.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import {
  DOC_V1,
  PRESENTATION_ROOT_ATTR,
  PRESENTATION_V1,
  VISUAL_CONTRACT_ATTR,
} from '#shared/page/format/visual-contracts.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import type { ThemedKit } from './kit-theme.ts';
import type { KitOutline } from './kit-words.ts';
import type { SlotRole } from './slots.ts';

export interface ShippedKit extends ThemedKit {
  slug: string;
  name: string;
  revision: number;
  sample: KitOutline;
  /** What one would write with it, by which it is searched. */
  about: string[];
}

/** In the order in which they are offered. */
export const SHIPPED_SLUGS = ['journal', 'report', 'notebook', 'poster'] as const;

export async function shippedKits(): Promise<ShippedKit[]> {
  return (kits ??= Promise.all(SHIPPED_SLUGS.map(readKit)));
}

export async function shippedKit(slug: string): Promise<ShippedKit | null> {
  return (await shippedKits()).find((kit) => kit.slug === slug) ?? null;
}

let kits: Promise<ShippedKit[]> | undefined;

const KITS_ROOT = join(import.meta.dirname, '../../design-kits');

async function readKit(slug: string): Promise<ShippedKit> {
  const read = (...place: string[]) => readFile(join(KITS_ROOT, ...place), 'utf8');
  const [facts, common, deckCss, slides, documentCss] = await Promise.all([
    read(slug, 'kit.json'),
    read('slides.css'),
    read(slug, 'deck.css'),
    read(slug, 'slides.json'),
    read(slug, 'document.css'),
  ]);
  const { name, revision, look, looks, sample, about } = JSON.parse(facts) as Omit<ShippedKit, 'slug' | 'seed'>;
  const colours = Object.entries(look).map(([variable, value]) => `  --${variable}: ${value};\n`);
  const styled = (css: string) => `:root {\n${colours.join('')}}\n${withoutComments(css)}`;
  const faces = {
    presentation: pageOf(
      name,
      `<link rel="stylesheet" href="${PRESENTATION_V1.renderCss}">
<style data-lx-deck-design="${slug}">
${styled(common + deckCss)}</style>
<script defer src="${PRESENTATION_V1.renderRuntime}"></script>`,
      `<div ${VISUAL_CONTRACT_ATTR}="${PRESENTATION_V1.id}" ${PRESENTATION_ROOT_ATTR}>
${(JSON.parse(slides) as SlideLayout[]).map(slideOf).join('\n')}
</div>`,
    ),
    doc: pageOf(
      name,
      `<link rel="stylesheet" href="${DOC_V1.renderCss}">
<style data-lx-doc-design="${slug}">
${styled(documentCss)}</style>`,
      `<article ${VISUAL_CONTRACT_ATTR}="${DOC_V1.id}" data-lx-doc>
${DOCUMENT}</article>`,
    ),
  };
  return { slug, name, revision, look, looks, sample, about, seed: { slug, revision, format: 2, faces } };
}

/** A slide of a kit: its look, and its boxes. */
interface SlideLayout {
  role?: string;
  class: string;
  boxes: {
    slot: SlotRole;
    class: string;
    /** Left, top, width and height, in percent of the slide. */
    at: [number, number, number, number];
    /** How many lines of how many letters have room there at their full size. */
    room: [number, number];
  }[];
}

function slideOf({ role, class: look, boxes }: SlideLayout): string {
  const says = role ? ` data-slide-role="${role}"` : '';
  const lines = boxes.map(({ slot, class: kind, at: [left, top, width, height], room: [lines, letters] }) => {
    const marks = `data-lx-sk data-lx-sk-role="${slot}" style="--sk-l:${lines};--sk-w:${letters}"`;
    const tag = { title: 'h1', heading: 'h2', label: 'p', text: kind.startsWith('text') ? 'li' : 'p' }[slot];
    const line = `<${tag} ${marks}></${tag}>`;
    const place = `left:${left}%;top:${top}%;width:${width}%;height:${height}%`;
    return `<div data-lumivex-box class="${kind}" style="${place}">${tag === 'li' ? `<ul>${line}</ul>` : line}</div>`;
  });
  return `<section data-lumivex-slide data-lumivex-canvas${says} class="${look}">\n${lines.join('\n')}\n</section>`;
}

const DOCUMENT = `<section data-lx-doc-tab data-lx-doc-tab-title="Tab 1">
<h1 data-lx-sk data-lx-sk-role="title"></h1>
<p data-lx-style="subtitle" data-lx-sk data-lx-sk-role="text"></p>
<h2 data-lx-sk data-lx-sk-role="heading"></h2>
<p data-lx-sk data-lx-sk-role="text"></p>
</section>
`;

function pageOf(name: string, head: string, body: string): string {
  return `<!DOCTYPE html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeHtml(name)}</title>
${head}
</head>
<body>
${body}
</body>
</html>
`;
}

function withoutComments(css: string): string {
  return css.replace(/\/\*[\s\S]*?\*\/\n?/g, '').replace(/\n{2,}/g, '\n');
}
