// What the panel remembers between two openings. Whoever closes it to look something up finds it as they left it; whoever
// leaves it by Escape, or for a while, begins afresh.
import { type RefObject, useCallback, useEffect, useRef, useState } from 'react';

/** How the panel describes its screen as it closes. */
export interface SummonScreen {
  text: string;
  /** The answers to an ask are on it, or a file is being sent. */
  isAtWork?: boolean;
}

export type ClosedHow = 'esc' | undefined;

interface Kept {
  until: number;
}

interface Memory {
  wasOpen: boolean;
  session: number;
  mem: Kept | null;
  mounted: boolean;
  reopened: number;
  concealBefore: number;
}

export interface SummonMemory extends Pick<Memory, 'session' | 'mounted' | 'reopened' | 'concealBefore'> {
  away: boolean;
  /** The panel keeps a description of its screen here. */
  screenRef: RefObject<SummonScreen | null>;
  /** The line of the last ask, as the panel shows it. */
  earlierRef: RefObject<unknown>;
  /** Before the panel closes. */
  noteClose(how: ClosedHow): void;
}

const KEEP_MS = 2 * 60_000;

/** A new `session` means a new panel. Every change of `open` is seen at once, before anything is drawn. */
export function useSummonMemory(open: boolean, now: () => number = Date.now): SummonMemory {
  const [memory, setMemory] = useState<Memory>(FIRST);
  const screenRef = useRef<SummonScreen>(null);
  const earlierRef = useRef<unknown>(null);
  const how = useRef<ClosedHow>(undefined);

  let current = memory;
  if (open !== memory.wasOpen) {
    current = open ? opened(memory, now()) : closed(memory, now(), screenRef.current, how.current);
    how.current = undefined;
    setMemory(current);
  }

  const { mem } = current;
  useEffect(() => {
    if (!mem) return;
    const timer = setTimeout(
      () => setMemory((latest) => (latest.mem === mem ? dropped(latest) : latest)),
      keepLeftMs(mem, now()) ?? 0,
    );
    return () => clearTimeout(timer);
  }, [mem, now]);

  const noteClose = useCallback((closing: ClosedHow): void => {
    how.current = closing;
  }, []);
  const { session, mounted, reopened, concealBefore } = current;
  return { session, mounted, reopened, concealBefore, away: !open, screenRef, earlierRef, noteClose };
}

const FIRST: Memory = {
  wasOpen: false,
  session: 0,
  mem: null,
  mounted: false,
  reopened: 0,
  concealBefore: 0,
};

function opened(memory: Memory, now: number): Memory {
  const isAsLeft = memory.mem !== null && onOpen(memory.mem, now) === 'as-left';
  const next = { ...memory, wasOpen: true, mounted: true, mem: null };
  if (isAsLeft) return { ...next, reopened: memory.reopened + 1 };
  return { ...next, session: memory.session + 1, reopened: 0, concealBefore: 0 };
}

function closed(memory: Memory, now: number, screen: SummonScreen | null, how: ClosedHow): Memory {
  if (!screen || !keepsOnClose(screen, how)) return { ...dropped(memory), wasOpen: false };
  return { ...memory, wasOpen: false, mem: afterClose(now), concealBefore: now };
}

function dropped(memory: Memory): Memory {
  const { session, wasOpen } = memory;
  return { ...FIRST, wasOpen, session: session + 1 };
}

/** Escape says that the person is done with it. */
function keepsOnClose({ text, isAtWork }: SummonScreen, how: ClosedHow): boolean {
  return how !== 'esc' && (text.trim() !== '' || isAtWork === true);
}

const afterClose = (now: number): Kept => ({ until: now + KEEP_MS });

function keepLeftMs({ until }: Kept, now: number): number | null {
  return until > now ? until - now : null;
}

function onOpen(kept: Kept, now: number): 'as-left' | 'fresh' {
  return keepLeftMs(kept, now) === null ? 'fresh' : 'as-left';
}
