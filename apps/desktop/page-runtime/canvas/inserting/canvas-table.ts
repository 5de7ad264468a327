/** A table on a canvas fills its box and can be read on any ground. On a slide its words grow with that. */
export function styleCanvasTable(table: HTMLElement): void {
  const textSize = table.closest('[data-lumivex-slide]') ? '1.6cqw' : '14px';
  add(table, `${TABLE};font:${textSize} Inter,system-ui,sans-serif`);
  for (const cell of table.querySelectorAll<HTMLElement>('th, td')) {
    add(cell, cell.localName === 'th' ? `${CELL};${HEAD}` : CELL);
  }
}

const TABLE = 'width:100%;border-collapse:collapse;background:#ffffff;color:#202124;table-layout:fixed';
const CELL =
  'border:1px solid #9aa0a6;padding:8px 10px;text-align:left;vertical-align:top;word-break:break-word;height:2.4em';
/** Slides have a colour of their own for headings, which may be light. */
const HEAD = 'background:#f1f3f4;color:#202124;font-weight:600';

/** Behind what the element says itself. */
function add(el: HTMLElement, style: string): void {
  const own = (el.getAttribute('style') ?? '').trim().replace(/;$/, '');
  el.setAttribute('style', own ? `${own};${style}` : style);
}
