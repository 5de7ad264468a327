// The pages that show a kit: its slides, each with the boxes that the kit names, and its document.
import {
  DOC_V1,
  PRESENTATION_ROOT_ATTR,
  PRESENTATION_V1,
  VISUAL_CONTRACT_ATTR,
} from '#shared/page/format/visual-contracts.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import type { SlotRole } from './slots.ts';

/** `styles` are style elements. */
export function deckFace(name: string, styles: string, slides: readonly SlideLayout[]): string {
  // The kit's styles come after the linked stylesheet, so at equal specificity their rules win.
  // The slides stand in the order of the array.
  return pageOf(
    name,
    `<link rel="stylesheet" href="${PRESENTATION_V1.renderCss}">
${styles}
<script defer src="${PRESENTATION_V1.renderRuntime}"></script>`,
    `<div ${VISUAL_CONTRACT_ATTR}="${PRESENTATION_V1.id}" ${PRESENTATION_ROOT_ATTR}>
${slides.map(slideOf).join('\n')}
</div>`,
  );
}

export function documentFace(name: string, styles: string): string {
  return pageOf(
    name,
    `<link rel="stylesheet" href="${DOC_V1.renderCss}">
${styles}`,
    `<article ${VISUAL_CONTRACT_ATTR}="${DOC_V1.id}" data-lx-doc>
${DOCUMENT}</article>`,
  );
}

export function webFace(name: string, styles: string): string {
  return pageOf(name, `<link rel="stylesheet" href="/static/fonts.css">\n${styles}`, WEB_PAGE);
}

export function withoutComments(css: string): string {
  // Each comment goes with the one line break after it, then runs of line breaks shrink to one:
  // `a{}`, a comment line, an empty line and `b{}` end up as two adjacent lines.
  return css.replace(/\/\*[\s\S]*?\*\/\n?/g, '').replace(/\n{2,}/g, '\n');
}

/** A slide of a kit: its look, and its boxes. */
export interface SlideLayout {
  role?: string;
  /**
   * An empty string leaves the class attribute off the slide.
   */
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
  // Each part brings its own leading space, so a slide without role and class adds nothing to the
  // tag.
  const says = `${role ? ` data-slide-role="${role}"` : ''}${look && ` class="${look}"`}`;
  const lines = boxes.map(({ slot, class: kind, at: [left, top, width, height], room: [lines, letters] }) => {
    // The room goes to the stylesheet as two custom properties: `[3, 40]` gives
    // `--sk-l:3;--sk-w:40`.
    const marks = `data-lx-sk data-lx-sk-role="${slot}" style="--sk-l:${lines};--sk-w:${letters}"`;
    // The slot decides the tag, except for text: there a box class that starts with `text` makes a
    // list item, and any other a paragraph.
    const tag = { title: 'h1', heading: 'h2', label: 'p', text: kind.startsWith('text') ? 'li' : 'p' }[slot];
    const line = `<${tag} ${marks}></${tag}>`;
    const place = `left:${left}%;top:${top}%;width:${width}%;height:${height}%`;
    // A list item needs a list around it; the other tags stand in the box directly.
    return `<div data-lumivex-box class="${kind}" style="${place}">${tag === 'li' ? `<ul>${line}</ul>` : line}</div>`;
  });
  return `<section data-lumivex-slide data-lumivex-canvas${says}>\n${lines.join('\n')}\n</section>`;
}

const DOCUMENT = `<section data-lx-doc-tab data-lx-doc-tab-title="Tab 1">
<h1 data-lx-sk data-lx-sk-role="title"></h1>
<p data-lx-style="subtitle" data-lx-sk data-lx-sk-role="text"></p>
<h2 data-lx-sk data-lx-sk-role="heading"></h2>
<p data-lx-sk data-lx-sk-role="text"></p>
</section>
`;

const WEB_PAGE = `<header class="hero">
<p class="over" data-lx-sk data-lx-sk-role="label"></p>
<h1 data-lx-sk data-lx-sk-role="title"></h1>
<p class="lead" data-lx-sk data-lx-sk-role="text"></p>
</header>
<main>
<h2 data-lx-sk data-lx-sk-role="heading"></h2>
<p data-lx-sk data-lx-sk-role="text"></p>
</main>`;

function pageOf(name: string, head: string, body: string): string {
  // Only the name is escaped here, as it is plain text. `head` and `body` go in unchanged, so
  // callers must pass finished markup.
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
