// Readable texts out of a page: its name, what is selected in it, and what a video about that could explain.

import { segmentsOf } from '#shared/files/drive-path.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { oneLine } from '#shared/text/one-line.ts';

const ENTITIES: Readonly<Record<string, string>> = {
  '&nbsp;': ' ',
  '&lt;': '<',
  '&gt;': '>',
  '&quot;': '"',
  '&#39;': "'",
};
const MOST_WORDS = 60;

/** A main page is called after its folder. */
export function pageLabel(path: string): string {
  const segments = segmentsOf(path);
  const file = segments.at(-1) ?? '';
  const own = file.replace(/\.html?$/i, '');
  const isMain = /^(?:index|home|default|main)$/i.test(own) && segments.length > 1;
  const name = isMain ? segments.at(-2)! : own;
  return readable(name) || own;
}

export function selectionText(selection: { textContent?: string | null; outerHTML?: string } | null): string {
  if (!selection) return '';
  if (selection.textContent?.trim()) return selection.textContent;
  return oneLine(
    (selection.outerHTML ?? '')
      .replace(/<(script|style)\b[\s\S]*?<\/\1\s*>/gi, ' ')
      .replace(/<[^>]*>/g, ' ')
      .replace(/&(?:nbsp|lt|gt|quot|#39);/g, (entity) => ENTITIES[entity]!)
      .replace(/&amp;/g, '&'),
  );
}

/** The selected words; below a heading, its text as well. Without a selection, what the page is about. */
export function aboutPrefill(text: string, tag: string, html: string): string {
  const words = oneLine(text);
  if (/^h[1-6]$/i.test(tag)) {
    const at = html.indexOf(escapeHtml(words));
    const next = at < 0 ? '' : selectionText({ outerHTML: /<p\b[\s\S]*?<\/p>/i.exec(html.slice(at))?.[0] });
    return shortened(next ? `${words}: ${next}` : words);
  }
  if (words) return shortened(words);
  const title = /<h1\b[^>]*>([\s\S]*?)<\/h1>/i.exec(html) ?? /<title\b[^>]*>([\s\S]*?)<\/title>/i.exec(html);
  return shortened(selectionText({ outerHTML: title?.[1] ?? '' }));
}

function readable(name: string): string {
  return oneLine(name.replace(/[-_]+/g, ' '));
}

function shortened(text: string): string {
  const words = text.split(' ');
  return words.length > MOST_WORDS ? `${words.slice(0, MOST_WORDS).join(' ')}…` : text;
}
