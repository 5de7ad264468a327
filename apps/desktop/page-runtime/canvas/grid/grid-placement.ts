/**
 * In which cells of its grid an object stands, and how the page writes that down: in the grid's own styles, or in custom
 * properties from which the page's styles make them. An object may stand a few pixels beside its cells.
 */
import { writeStyle, writtenStyle } from '#shared/page/dom/written-style.ts';
import type { StyleChangeEntry } from '#shared/page/edit-operation.ts';
import { styleStep, writeStyleStep } from '../../core/operations/style-step.ts';
import { isGridPositioned } from '../layout/placement-tests.ts';
import { gridLineOffsets, gridOrigin } from './grid-lines.ts';

/** Column and row lines, counted from 1. Each end comes after its start. */
export interface GridPlacement {
  c1: number;
  c2: number;
  r1: number;
  r2: number;
}

/** The custom properties that hold the pairs of lines; null for the plain style. */
export interface GridChannel {
  colVar: string | null;
  rowVar: string | null;
}

export interface SubCellOffset {
  ox: number;
  oy: number;
}

/** Null for what the grid places by itself. */
export function readGridPlacement(el: Element): GridPlacement | null {
  const container = el.parentElement;
  if (!container || !isGridPositioned(el)) return null;
  const own = getComputedStyle(el);
  const { cols, rows } = gridLineOffsets(container);
  const box = el.getBoundingClientRect();
  const { x, y } = gridOrigin(container);
  const [c1, c2] =
    linesIn(own.gridColumnStart, own.gridColumnEnd, cols.length) ??
    drawnLines(box.left - x, box.right - x, cols);
  const [r1, r2] =
    linesIn(own.gridRowStart, own.gridRowEnd, rows.length) ?? drawnLines(box.top - y, box.bottom - y, rows);
  return { c1, c2, r1, r2 };
}

/** How the element says that it stands in these cells. */
export function gridChannelFor(el: HTMLElement, { c1, c2, r1, r2 }: GridPlacement): GridChannel {
  return {
    colVar: placementVarFor(el, c1, c2, 'gridColumnStart'),
    rowVar: placementVarFor(el, r1, r2, 'gridRowStart'),
  };
}

/**
 * The custom property that holds a pair of lines. Several can hold the same pair, for rows and for columns, for wide and
 * for narrow windows: it is the one that moves the element now.
 */
export function placementVarFor(
  el: HTMLElement,
  start: number,
  end: number,
  moves: 'gridColumnStart' | 'gridRowStart',
): string | null {
  const holders = [...el.style].filter((name) => {
    const pair = name.startsWith('--') && PAIR.exec(el.style.getPropertyValue(name));
    return pair && Number(pair[1]) === start && Number(pair[2]) === end;
  });
  const written = el.getAttribute('style') ?? '';
  const holder = holders.find((name) => {
    el.style.setProperty(name, `${start + 1}/${end + 1}`);
    const isMoved = getComputedStyle(el)[moves] === String(start + 1);
    el.setAttribute('style', written);
    return isMoved;
  });
  return holder ?? null;
}

export function applyGridPlacement(el: HTMLElement, placement: GridPlacement, channel: GridChannel): void {
  for (const [property, lines] of declarations(placement, channel)) writeStyle(el, property, lines);
}

/** Moves the element to other cells. Answers the steps that take it back, columns first, or none when it stays. */
export function gridPlacementOps(
  el: HTMLElement,
  from: GridPlacement,
  to: GridPlacement,
  channel: GridChannel,
): StyleChangeEntry[] {
  if (from.c1 === to.c1 && from.c2 === to.c2 && from.r1 === to.r1 && from.r2 === to.r2) return [];
  return declarations(to, channel).map(([property, lines]) => writeStyleStep(el, property, lines));
}

/** How far the element is shifted from its cells. */
export function readSubCellOffset(el: Element): SubCellOffset {
  const [, x = 0, y = 0] = new RegExp(SHIFT).exec(writtenStyle(el, 'transform')) ?? [];
  return { ox: Math.round(Number(x)), oy: Math.round(Number(y)) };
}

/** Rotation and whatever else the transform holds stays. */
export function applySubCellOffset(el: HTMLElement, ox: number, oy: number): void {
  writeStyle(el, 'transform', shifted(writtenStyle(el, 'transform'), { ox, oy }));
}

/** Shifts the element, and answers the step that takes it back. */
export function subCellOffsetOps(el: HTMLElement, from: SubCellOffset, to: SubCellOffset): StyleChangeEntry[] {
  if (from.ox === to.ox && from.oy === to.oy) return [];
  return styleStep(el, 'transform', shifted(writtenStyle(el, 'transform'), to));
}

const PAIR = /^\s*(\d+)\s*\/\s*(\d+)\s*$/;
const PIXELS = '\\s*(-?[\\d.]+)px\\s*';
const SHIFT = `translate\\(${PIXELS},${PIXELS}\\)\\s*`;

function shifted(transform: string, { ox, oy }: SubCellOffset): string {
  const rest = transform.replace(new RegExp(SHIFT, 'g'), '').trim();
  return ox || oy ? `translate(${ox}px, ${oy}px) ${rest}`.trim() : rest;
}

function declarations({ c1, c2, r1, r2 }: GridPlacement, { colVar, rowVar }: GridChannel): [string, string][] {
  return [
    colVar ? [colVar, `${c1}/${c2}`] : ['gridColumn', `${c1} / ${c2}`],
    rowVar ? [rowVar, `${r1}/${r2}`] : ['gridRow', `${r1} / ${r2}`],
  ];
}

/** Null when the styles leave it to the grid. */
function linesIn(start: string, end: string, count: number): [number, number] | null {
  const from = lineIn(start, count);
  const to = lineIn(end, count);
  if (from && to && from !== to) return [Math.min(from, to), Math.max(from, to)];
  const span = Number(/^span (\d+)$/.exec(from ? end : start)?.[1] ?? 1);
  if (from) return [from, from + span];
  return to > span ? [to - span, to] : null;
}

/** 0 for no line. From -1 on, lines are counted from the end. */
function lineIn(value: string, count: number): number {
  const line = /^-?\d+$/.test(value) ? Number(value) : 0;
  return line < 0 ? Math.max(0, count + 1 + line) : line;
}

/** The lines around the tracks that a box covers, as it is drawn. */
function drawnLines(from: number, to: number, lines: readonly number[]): [number, number] {
  const first = lines.findIndex((line) => line > from + 1);
  const last = lines.findIndex((line) => line >= to - 1);
  const start = first < 1 ? Math.max(1, lines.length - 1) : first;
  return [start, Math.max(start, last < 0 ? lines.length - 1 : last) + 1];
}
