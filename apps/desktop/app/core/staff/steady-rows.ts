// Colleagues add and decide all the time, but no row moves under the pointer or the keyboard: the next press would hit another one.
import { type MouseEvent, useEffect, useRef } from 'react';
import { isFirstPress } from '../kit/controls/meant-press.ts';
import { useWithin } from './within.ts';

/**
 * While somebody is within the element that gets `whileWithin`, what has left the list keeps its place, and what is new comes at
 * the end. Under a finger rows do move: the second of two quick taps does nothing to the next row.
 */
export function useSteadyRows<Row>(now: readonly Row[], idOf: (row: Row) => string) {
  const { isWithin, whileWithin } = useWithin();
  const shown = useRef<readonly Row[]>([]);
  const there = new Map(now.map((row) => [idOf(row), row]));
  const kept = isWithin ? shown.current.map((row) => there.get(idOf(row)) ?? row) : [];
  const ids = new Set(kept.map(idOf));
  const rows = [...kept, ...now.filter((row) => !ids.has(idOf(row)))];
  useEffect(() => {
    shown.current = rows;
  });
  const pressed = useRef<Element>(null);
  const onClickCapture = (press: MouseEvent): void => {
    const row = (press.target as Element).closest('li, tr, article');
    if (isFirstPress(press)) pressed.current = row;
    else if (row !== pressed.current) {
      press.preventDefault();
      press.stopPropagation();
    }
  };
  return {
    rows,
    isThere: (row: Row) => there.has(idOf(row)),
    whileWithin: { ...whileWithin, onClickCapture },
  };
}
