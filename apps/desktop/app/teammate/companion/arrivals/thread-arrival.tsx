// A file comes into its thread: what is there of it grows before one's eyes, then lies down in its card, and the two halves
// of the mark meet. What arrives at once only lands.
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { lazyNamed, loadScreen } from '../../../core/host/lazy-named.ts';
import { flyFrom } from '../../thread/rows/motion/fly.ts';
import { arrivalInfo } from './arrival-index.ts';
import './arrivals.css';
import { HalfwayMark } from './closing-mark.tsx';
import type { ArrivalState } from './reduce-arrival.ts';
import { useArrival } from './use-arrival.ts';
import { type Caption, useWowT } from './wow-words.ts';

export interface ThreadArrivalProps {
  targetId: string;
  /** The first name of whoever sends it. */
  who: string;
  /** It may be celebrated. */
  full: boolean;
  children: ReactNode;
}

const ArrivingFiles = lazyNamed(() => import('./arriving-files.tsx'), 'ArrivingFiles');

/** What is here sooner needs no room of its own. */
const SOON_MS = 300;
const CLOSING_MS = 400;
const SEAL_MS = 5000;

/** Each landing is celebrated once. */
const celebrated = new Set<string>();

export function ThreadArrival({ targetId, who, full, children }: ThreadArrivalProps): ReactNode {
  const state = useArrival(targetId);
  const isOpen = useOpen(state);
  const isDrawn = useDrawn(isOpen);
  const place = useRef<HTMLDivElement>(null);
  const wasOpen = useRef(false);
  useLayoutEffect(() => {
    const sheet = place.current!.querySelector('.tw-sheet');
    if (wasOpen.current && !isOpen && state.phase === 'landed' && sheet)
      layDown(sheetOf(sheet), place.current!);
    wasOpen.current = isOpen;
  }, [isOpen, state.phase]);
  useLayoutEffect(() => {
    const row = place.current!;
    const carried = left.get(targetId);
    if (carried) layDown(carried, row);
    left.delete(targetId);
    return () => {
      const sheet = row.querySelector('.tw-room[data-open] .tw-sheet');
      if (!sheet) return;
      left.set(targetId, sheetOf(sheet));
      setTimeout(() => left.delete(targetId), 0);
    };
  }, [targetId]);
  return (
    <div ref={place} className="tw" data-phase={state.phase}>
      <div className="tw-room" data-open={isOpen || undefined}>
        <div>{isDrawn && <ArrivingFiles state={state} />}</div>
      </div>
      <div className="tw-card">
        {children}
        {full && state.phase === 'landed' && <Seal targetId={targetId} who={who} />}
      </div>
    </div>
  );
}

/** Only for what can be seen before it is here, and takes its time. */
function useOpen({ phase, kind, previews }: ArrivalState): boolean {
  const isComing = phase === 'unfolding' || phase === 'painting';
  const isSeen = kind === 'set' || ((kind === 'image' || kind === 'text') && previews[0] !== undefined);
  const [isLong, setLong] = useState(false);
  useEffect(() => {
    if (!isComing) return;
    // Drawn in a moment, if it takes that long; without a connection nothing more arrives either.
    loadScreen(ArrivingFiles).catch(() => {});
    const timer = setTimeout(() => setLong(true), SOON_MS);
    return () => clearTimeout(timer);
  }, [isComing]);
  return isComing && isSeen && isLong;
}

/** Also while its room closes. */
function useDrawn(isOpen: boolean): boolean {
  const [isDrawn, setDrawn] = useState(isOpen);
  useEffect(() => {
    if (isOpen) return setDrawn(true);
    const timer = setTimeout(() => setDrawn(false), CLOSING_MS);
    return () => clearTimeout(timer);
  }, [isOpen]);
  return isDrawn || isOpen;
}

interface LeftSheet {
  at: DOMRect;
  sheet: Element;
}

/** What a row has shown that gives way to another one, by target, until that one is there. */
const left = new Map<string, LeftSheet>();

const sheetOf = (sheet: Element): LeftSheet => ({ at: sheet.getBoundingClientRect(), sheet });

/** Into the small face of its card, once that has found its place. */
function layDown({ at, sheet }: LeftSheet, row: HTMLElement): void {
  requestAnimationFrame(() => {
    const face = row.querySelector('.tt-look')?.getBoundingClientRect();
    if (face) void flyFrom(at, sheet, { x: face.left, y: face.top, scale: face.width / Math.max(1, at.width) });
  });
}

function Seal({ targetId, who }: Pick<ThreadArrivalProps, 'targetId' | 'who'>): ReactNode {
  const { say } = useWowT();
  const [isNew] = useState(() => !celebrated.has(targetId));
  const [caption] = useState(() => captionOf(targetId, who));
  const [isGone, setGone] = useState(!isNew);
  useEffect(() => {
    celebrated.add(targetId);
    const timer = setTimeout(() => setGone(true), SEAL_MS);
    return () => clearTimeout(timer);
  }, [targetId]);
  if (isGone) return null;
  return (
    <span className="tw-seal" role="status">
      <HalfwayMark size={18} play="complete" />
      {say(caption)}
    </span>
  );
}

/** The time is told only where it is a pleasure. */
function captionOf(targetId: string, who: string): Caption {
  const asked = Date.parse(arrivalInfo(targetId)?.askedAt ?? '');
  const seconds = Math.max(1, Math.round((Date.now() - asked) / 1000));
  const from: Caption = { key: 'from', params: { name: who } };
  if (seconds < 60) return { ...from, time: { key: 'seconds', params: { n: seconds } } };
  if (seconds < 600) return { ...from, time: { key: 'minutes', params: { n: Math.round(seconds / 60) } } };
  return from;
}
