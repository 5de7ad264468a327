/** A line around a paragraph or along one of its sides, and the colour behind it. */
import { BORDER_SIDES, type BorderSpec } from '#shared/documents/tool-commands.ts';
import { hexColour } from './paragraph-readout.ts';
import { readStartRoom, startSideOf, writeStartRoom } from './start-room.ts';

/** Takes the border away that the block had. A value that can't be used counts as the usual one. */
export function applyBorder(block: HTMLElement, { sides, width, color, padPt, fill }: BorderSpec): void {
  const { style } = block;
  const { hanging } = readStartRoom(block);
  for (const property of BORDER_PROPERTIES) style.removeProperty(property);
  block.removeAttribute('data-lx-border');

  const line = `${within(width, 0.5, 6, 1)}pt solid ${color && HEX.test(color) ? color : INK}`;
  const pad = within(padPt, 0, 36, 4);
  if (sides === 'box') {
    style.border = line;
    style.padding = `${pad}pt`;
  } else if (sides !== 'none' && BORDER_SIDES.includes(sides)) {
    style.setProperty(`border-${sides}`, line);
    style.setProperty(`padding-${sides}`, `${pad}pt`);
  }
  if (sides !== 'none' && BORDER_SIDES.includes(sides)) block.setAttribute('data-lx-border', sides);
  // The words of a hanging indent would stand outside without the room that it had.
  const startsAtLine = sides === 'box' || sides === startSideOf(block);
  if (hanging) writeStartRoom(block, { border: startsAtLine ? pad : 0, hanging });

  if (fill === '' || fill === 'none') style.backgroundColor = '';
  else if (fill && HEX.test(fill)) style.backgroundColor = fill;
}

/** As `applyBorder` would write it again. */
export function readBorder(block: HTMLElement): BorderSpec {
  const { style } = block;
  const sides = BORDER_SIDES.find((known) => known === block.getAttribute('data-lx-border')) ?? 'none';
  const fill = hexColour(style.backgroundColor) || 'none';
  if (sides === 'none') return { sides, fill };
  const side = sides === 'box' ? 'top' : sides;
  const width = pointsOf(style.getPropertyValue(`border-${side}-width`));
  const color = hexColour(style.getPropertyValue(`border-${side}-color`)) || INK;
  // In front of the lines, a hanging indent has room of its own.
  const padPt =
    side === startSideOf(block)
      ? readStartRoom(block).border
      : pointsOf(style.getPropertyValue(`padding-${side}`));
  return { sides, width, color, padPt, fill };
}

function pointsOf(length: string): number {
  const number = Number.parseFloat(length) || 0;
  return length.endsWith('px') ? Math.round(number * 7.5) / 10 : number;
}

const INK = '#202124';
const HEX = /^#[\da-f]{3,8}$/i;
const BORDER_PROPERTIES = ['border', 'border-top', 'border-right', 'border-bottom', 'border-left', 'padding'];

function within(value: unknown, least: number, most: number, usual: number): number {
  const number = typeof value === 'number' ? value : Number.NaN;
  return Number.isNaN(number) ? usual : Math.min(most, Math.max(least, number));
}
