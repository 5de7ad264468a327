/** Makes the columns and rows of a sheet wider and higher by the edges of their heads; a double click fits them. */
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { gridRows } from '../cells/table-views.ts';
import { changeGrid } from '../edits/transaction.ts';
import { paintGridSelection } from '../selection/overlay.ts';
import { colFor, keepToWidths } from '../view/column-elements.ts';
import { asOnPaper, fitWidth } from '../view/columns.ts';
import { applyGridFreeze } from '../view/frozen-panes.ts';
import { edgeAt, type HeaderEdge } from '../view/header-edges.ts';
import { headCellAt } from '../view/heads.ts';
import { docColumnBorderAt } from './document-columns.ts';
import { whenGivenUp } from './passed-click.ts';
import { columnsNow, styleNow } from './past-widths.ts';
import { RESIZE_ATTR } from './resize-mark.ts';

const LEAST_PX = 16;

export function installSheetResize(): void {
  document.addEventListener(
    'pointermove',
    (event) => {
      if (event.buttons) return;
      const kind = edgeUnder(event)?.kind ?? (docColumnBorderAt(event.target, event.clientX) && 'col');
      if (kind) document.documentElement.setAttribute(RESIZE_ATTR, kind);
      else document.documentElement.removeAttribute(RESIZE_ATTR);
    },
    { capture: true, passive: true },
  );
  document.addEventListener(
    'dblclick',
    (event) => {
      const edge = edgeUnder(event);
      if (!edge) return;
      event.stopImmediatePropagation();
      changeGrid(edge.table, 'Resize', null, () => {
        if (edge.kind === 'col')
          setColWidth(
            edge.table,
            edge.index,
            asOnPaper(() => fitWidth(edge.table, edge.index)),
          );
        else setRowHeight(edge.table, edge.index);
        applyGridFreeze(edge.table);
      });
      paintGridSelection();
    },
    true,
  );
}

/** A press on an edge. Answers whether it was one. */
export function beginSheetResize(event: PointerEvent): boolean {
  const edge = edgeUnder(event);
  if (!edge) return false;
  event.preventDefault();
  event.stopPropagation();
  const { kind, index, table, head } = edge;
  const box = head.getBoundingClientRect();
  const size = kind === 'col' ? box.width : box.height;
  const start = kind === 'col' ? event.clientX : event.clientY;
  let now = size;
  let hasMoved = false;
  const end = new AbortController();
  const { signal } = end;
  const show = () => {
    if (kind === 'col') setColWidth(table, index, now);
    else setRowHeight(table, index, now);
    applyGridFreeze(table);
    paintGridSelection();
  };
  const putBack = kind === 'col' ? columnsNow(table) : styleNow(rowAt(table, index));
  document.addEventListener(
    'pointermove',
    ({ clientX, clientY }) => {
      now = Math.max(LEAST_PX, Math.round(size + (kind === 'col' ? clientX : clientY) - start));
      hasMoved = true;
      show();
    },
    { signal, capture: true },
  );
  const stop = (isGivenUp = false) => {
    end.abort();
    document.documentElement.removeAttribute(RESIZE_ATTR);
    if (!hasMoved) return;
    // The edit begins where the pointer did, and there is none for whoever came back to it.
    putBack();
    if (!isGivenUp && now !== Math.round(size)) changeGrid(table, 'Resize', null, show);
    else applyGridFreeze(table);
    paintGridSelection();
  };
  addEventListener('pointerup', () => stop(), { signal });
  whenGivenUp(signal, () => stop(true));
  return true;
}

export function setColWidth(table: HTMLTableElement, index: number, width: number): void {
  keepToWidths(table);
  colFor(table, index).style.width = `${Math.round(width)}px`;
}

/** Without a height the row is as high as its text again. */
export function setRowHeight(table: HTMLTableElement, index: number, height?: number): void {
  const row = rowAt(table, index);
  if (!row) return;
  row.style.height = height === undefined ? '' : `${Math.round(height)}px`;
  if (!row.getAttribute('style')) row.removeAttribute('style');
}

function rowAt(table: HTMLTableElement, index: number): HTMLTableRowElement | null {
  return (gridRows(table)[index]?.[0]?.parentElement as HTMLTableRowElement | undefined) ?? null;
}

function edgeUnder({ target, clientX, clientY }: MouseEvent): HeaderEdge | null {
  const head = __EDITOR_READONLY ? null : headCellAt(target);
  return head && edgeAt(head, clientX, clientY);
}
