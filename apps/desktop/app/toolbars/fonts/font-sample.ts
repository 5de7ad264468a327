// The line that shows each font: the person's own words, when there are some.
import { oneLine } from '#shared/text/one-line.ts';

/** Cut at a word, where one ends late enough. */
export function sampleFor(text: string, fallback: string, max = 44): string {
  const line = oneLine(text);
  if (line.length < 4 || !/\p{L}/u.test(line)) return fallback;
  if (line.length <= max) return line;
  const cut = line.slice(0, max);
  const space = cut.lastIndexOf(' ');
  const whole = space > max * 0.6 ? cut.slice(0, space) : cut;
  return `${whole.replace(/[\s,.;:–-]+$/, '')}…`;
}

/** What the selected element says. Its description may hold only its markup. */
export function selectionText(
  selection: { textContent?: string | null; outerHTML?: string | null } | null | undefined,
): string {
  try {
    const { textContent, outerHTML } = selection ?? {};
    if (textContent && /\S/.test(textContent)) return textContent;
    if (!outerHTML || typeof DOMParser === 'undefined') return '';
    const { body } = new DOMParser().parseFromString(outerHTML, 'text/html');
    for (const el of body.querySelectorAll('script, style, template, noscript')) el.remove();
    return body.textContent.slice(0, 400);
  } catch {
    return '';
  }
}
