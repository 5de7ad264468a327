// The rows of a list arrive one after the other, only those that can be seen. The marks are gone once they have arrived.
import { type RefObject, useLayoutEffect, useRef } from 'react';
import './arrival.css';
import { ARRIVAL_WINDOW_MS, LIST_STAGGER_CAP } from './entrance.ts';
import { prefersReducedMotion } from './reduced-motion.ts';

export interface ArrivalOptions {
  selector?: string;
  /** How many arrive each at a time of its own. */
  cap?: number;
  /** Of the others, none arrives, or all do with the last one. */
  rest?: 'none' | 'last';
  /** A wait before the first. */
  baseMs?: number;
  windowMs?: number;
}

/** For the list's container. Each new key lets the list arrive again; null lets it stand. */
export function useArrival<E extends HTMLElement = HTMLDivElement>(
  key: string | number | null | undefined,
  options: ArrivalOptions = {},
): RefObject<E | null> {
  const list = useRef<E>(null);
  const latest = useRef(options);
  latest.current = options;
  useLayoutEffect(() => {
    if (key === null || key === undefined || !list.current || prefersReducedMotion()) return;
    return letArrive(list.current, latest.current);
  }, [key]);
  return list;
}

/** Answers what ends the arrival at once. */
export function letArrive(list: HTMLElement, options: ArrivalOptions = {}): (() => void) | undefined {
  const { windowMs = ARRIVAL_WINDOW_MS } = options;
  const baseMs = Math.max(0, options.baseMs ?? 0);
  const marked = seenIn(list, options);
  if (!marked.length) return;
  const last = Math.max(0, (options.cap ?? LIST_STAGGER_CAP) - 1);
  for (const [step, item] of marked.entries()) {
    item.setAttribute('data-ds-in', '');
    item.style.setProperty('--ds-i', String(Math.min(step, last)));
  }
  list.style.setProperty('--ds-arrive-base', `${baseMs}ms`);
  list.setAttribute('data-ds-arriving', '');
  const end = () => {
    clearTimeout(timer);
    list.removeAttribute('data-ds-arriving');
    for (const item of marked) {
      item.removeAttribute('data-ds-in');
      item.style.removeProperty('--ds-i');
    }
  };
  const timer = setTimeout(end, windowMs + baseMs);
  return end;
}

function seenIn(list: HTMLElement, options: ArrivalOptions): HTMLElement[] {
  const { selector = '[data-ds-item]', cap = LIST_STAGGER_CAP, rest = 'none' } = options;
  const box = list.getBoundingClientRect();
  const [top, bottom] = [Math.max(0, box.top), Math.min(innerHeight, box.bottom)];
  const [left, right] = [Math.max(0, box.left), Math.min(innerWidth, box.right)];
  const looked = [...list.querySelectorAll<HTMLElement>(selector)].slice(0, cap * (rest === 'last' ? 5 : 3));
  const seen: HTMLElement[] = [];
  for (const item of looked) {
    if (rest === 'none' && seen.length === cap) break;
    const place = item.getBoundingClientRect();
    if (!place.width || !place.height) continue;
    const isSeen =
      place.bottom > top && place.top < bottom && place.right > left && place.left < right && top < bottom;
    if (isSeen) seen.push(item);
    else if (rest === 'last' && seen.length && place.top >= bottom) break;
  }
  return seen;
}
