// The open page as it is read for proposals: what kind it is, its text within a budget, and the shape of its layout.
import type { OutlinePart } from '#shared/documents/dom/read-page.ts';

export type PageIntelKind = 'deck' | 'doc' | 'page';

export function pageKindOf(page: Document): PageIntelKind {
  const contracts = [...page.querySelectorAll('[data-lx-visual]')].map((el) =>
    el.getAttribute('data-lx-visual')!.trim().toLowerCase(),
  );
  if (contracts.some((id) => id.startsWith('presentation@')) || page.querySelector('[data-lumivex-slide]'))
    return 'deck';
  return contracts.some((id) => /^(?:doc|sheet)@/.test(id)) || page.querySelector('[data-lx-doc]')
    ? 'doc'
    : 'page';
}

/** The page with every equation as its TeX; the page itself when it has none. */
export function withEquationsAsTex(page: Document): Document {
  if (!page.querySelector('[data-lx-equation]')) return page;
  const copy = page.cloneNode(true) as Document;
  for (const equation of copy.querySelectorAll('[data-lx-equation]')) {
    const isBlock = equation.getAttribute('data-lx-equation') === 'block';
    const tex = equation.getAttribute('data-lx-tex')?.trim();
    const own = equation.querySelector('annotation')?.textContent ?? equation.textContent ?? '';
    const text = tex ? (isBlock ? `\\[${tex}\\]` : `\\(${tex}\\)`) : own.trim();
    if (isBlock) {
      const paragraph = copy.createElement('p');
      paragraph.textContent = text;
      equation.replaceWith(paragraph);
    } else equation.replaceWith(text);
  }
  return copy;
}

/** Stands for what was left out of a tab. */
export const TAB_REST = '[the rest of this tab is left out]';

/** The lines that fit into a budget of characters. Short parts stay whole, long ones share what they leave. */
export function shareOut(parts: readonly OutlinePart[], budget: number): string[] {
  const filled = parts.filter(({ lines }) => lines.length);
  const total = filled.reduce((sum, { len }) => sum + len, 0);
  if (total <= budget && !filled.some(({ cut }) => cut)) return filled.flatMap(({ lines }) => lines);
  let left = Math.max(0, budget - filled.length * (TAB_REST.length + 1));
  const shares = new Map<OutlinePart, number>();
  for (const [at, part] of [...filled].sort((a, b) => a.len - b.len).entries()) {
    const share = Math.min(part.len, Math.floor(left / (filled.length - at)));
    shares.set(part, share);
    left -= share;
  }
  return filled.flatMap((part) => {
    const kept: string[] = [];
    let taken = 0;
    for (const line of part.lines) {
      taken += line.length + 1;
      if (kept.length && taken > shares.get(part)!) break;
      kept.push(line);
    }
    return part.tab && (part.cut || kept.length < part.lines.length) ? [...kept, TAB_REST] : kept;
  });
}

/** One word for each part of the layout. It stays the same while only words change. */
export function layoutOf(outline: string): string {
  const tokens: string[] = [];
  for (const line of outline.split('\n').map((text) => text.trim())) {
    if (!line) continue;
    const token = tokenOf(line);
    if ((token === 'p' || token === 'li') && tokens.at(-1) === token) continue;
    tokens.push(token);
  }
  return tokens.join(',');
}

function tokenOf(line: string): string {
  const heading = /^(#{1,6})\s/.exec(line)?.[1];
  if (heading) return `h${heading.length}`;
  if (/^--- *slide/i.test(line)) return 'slide';
  if (/^--- *tab\s\d+:/i.test(line)) return 'tab';
  if (/^(?:[-*•]|\d+[.)])\s/.test(line)) return 'li';
  return (
    /^\[(table|image|button|input|video|audio|chart|form|quiz|figure)\b/i.exec(line)?.[1]?.toLowerCase() ?? 'p'
  );
}
