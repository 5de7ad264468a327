/** A table that is suggested right below one with the same columns is more of its rows. */
import { lineText, type SuggestionLine } from '#shared/page/suggestion/lines.ts';
import { isBlank } from '../../editing/session/text-hosts.ts';
import { tableNode } from '../placing/line-nodes.ts';
import { plainText } from '../reading/caret-text.ts';
import { authoredBefore } from './restated.ts';

/** Answers whether the lines were such a table, whose rows stand in the one above now. */
export function appendRowsToTableAbove(block: HTMLElement, lines: readonly SuggestionLine[]): boolean {
  const said = lines.filter((line) => line.kind === 'table' || lineText(line).trim());
  const [line] = said;
  if (said.length !== 1 || line?.kind !== 'table' || !block.isConnected || !isBlank(block)) return false;
  if (block.querySelector('img, picture, svg, video, iframe, table, input')) return false;
  const above = authoredBefore(block);
  const existing = (above?.localName === 'table' ? above : tableAtEnd(above)) as HTMLTableElement | null;
  const rows =
    existing && [...existing.querySelectorAll('tr')].filter((row) => row.closest('table') === existing);
  if (!existing || !rows?.length) return false;
  const width = rows.at(-1)!.children.length;
  const added = [...(line.rows ?? [])];
  if (line.head) {
    const heads = [...rows[0]!.children];
    const texts =
      added.shift()?.map((cell) =>
        cell
          .map(({ text }) => text)
          .join('')
          .trim(),
      ) ?? [];
    const isSame =
      heads.length === texts.length &&
      heads.every((cell, at) => cell.localName === 'th' && plainText(cell.textContent).trim() === texts[at]);
    if (!isSame) return false;
  }
  if (!added.length || added.some((row) => row.length !== width)) return false;
  const made = tableNode(document, { ...line, rows: added, head: false });
  const bodies = [...existing.children].filter(({ localName }) => localName === 'tbody');
  const body = bodies.at(-1) ?? existing;
  const last = [...made.querySelectorAll('tr')];
  const like = rows.at(-1)!;
  for (const row of last) copyLook(like, row);
  body.append(...last);
  const cell = last.at(-1)!.lastElementChild!;
  getSelection()?.selectAllChildren(cell);
  getSelection()?.collapseToEnd();
  return true;
}

/** Of a frame around a table, such as a figure with its caption. */
function tableAtEnd(frame: HTMLElement | null): Element | null {
  const last = frame?.lastElementChild;
  const table = last?.localName === 'table' ? last : last?.querySelector('table');
  return table ?? frame?.querySelector(':scope > table:has(+ figcaption:last-child)') ?? null;
}

/** New rows look like the one above them. */
function copyLook(like: Element, row: Element): void {
  for (const name of ['class', 'style']) {
    const own = like.getAttribute(name);
    if (own) row.setAttribute(name, own);
    [...row.children].forEach((cell, at) => {
      const value = like.children[at]?.localName === 'td' && like.children[at].getAttribute(name);
      if (value) cell.setAttribute(name, value);
    });
  }
}
