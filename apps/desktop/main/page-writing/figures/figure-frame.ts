// The frame of a drawn figure: the picture in the page's own colours and typeface, and its caption. The picture is laid
// out in its own pixels and shown as wide as the page allows.
import { escapeHtml } from '#shared/text/escape-html.ts';
import type { ElementBuildOptions } from '../builders/build-options.ts';
import type { Box, Spot } from './label-places.ts';

export interface Drawing {
  width: number;
  height: number;
  /** SVG in the current colour. `ACCENTS` are the colours that stand out. */
  body: string;
  /** What the picture says, for those who can't see it. */
  says: string;
  caption: string;
}

/** The first is the page's own accent. All can be seen on light and on dark paper. */
export const ACCENTS = ['var(--lx-accent-1)', '#d9772b', '#8f6bd9'] as const;

export function figureMarkup(options: ElementBuildOptions, type: string, drawing: Drawing): string {
  const { width, height, body, says, caption } = drawing;
  const onSlide = options.surface === 'deck';
  // A slide's box gives the size.
  const box = onSlide
    ? 'display:flex;flex-direction:column;height:100%;margin:0;background:none'
    : options.surface === 'page'
      ? 'margin:0'
      : '';
  const size = onSlide
    ? 'flex:1;min-height:0;width:100%'
    : `width:100%;max-width:${Math.round(width * 1.2)}px;height:auto;margin:0 auto`;
  return [
    `<figure class="lx-el-g-${options.id}" lang="${escapeHtml(options.lang)}" data-lx-figure="${type}"`,
    `${box && ` style="${box}"`}>`,
    `<svg viewBox="0 0 ${round(width)} ${round(height)}" role="img" aria-label="${escapeHtml(says)}" fill="none"`,
    ` stroke-linecap="round" stroke-linejoin="round" font-size="${TEXT}"`,
    ` style="--lx-accent-1:var(--lx-doc-link,var(--lx-slide-accent,#0c716b));display:block;${size}">${body}</svg>`,
    caption &&
      `<figcaption data-lx-caption="figure"${onSlide ? ' style="margin-top:.6em;font-size:.7em;text-align:center"' : ''}>${escapeHtml(caption)}</figcaption>`,
    '</figure>',
  ].join('');
}

/** The size of ordinary text in a figure. */
export const TEXT = 14;

/** Lines of text below each other, the first one's middle at this height. */
export function textMarkup(
  lines: string[],
  x: number,
  y: number,
  attributes = '',
  size: number = TEXT,
): string {
  return lines
    .map(
      (line, i) =>
        `<text x="${round(x)}" y="${round(y + size * 0.35 + i * lineHeight(size))}" fill="currentColor"${attributes && ` ${attributes}`}${size === TEXT ? '' : ` font-size="${size}"`}>${escapeHtml(line)}</text>`,
    )
    .join('');
}

/** A thin line to a label that found no room beside what it names. */
export function leader(from: Spot, box: Box): string {
  const to = {
    x: Math.min(Math.max(from.x, box.x), box.x + box.width),
    y: Math.min(Math.max(from.y, box.y), box.y + box.height),
  };
  if (Math.hypot(to.x - from.x, to.y - from.y) < 22) return '';
  return `<path d="M${round(from.x)} ${round(from.y)}L${round(to.x)} ${round(to.y)}" stroke="currentColor" stroke-opacity=".4"/>`;
}

export function lineHeight(size: number): number {
  return Math.round(size * 1.28);
}

export function round(value: number): number {
  return Math.round(value * 10) / 10 || 0;
}
