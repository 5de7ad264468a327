// Whether the person has had a video made. They are asked for once, and a yes is remembered on this device.
import { useEffect } from 'react';
import type { ExplainersAvailable } from '#shared/service/explainers.ts';
import { createStore, useStore } from '../../core/store.ts';
import { askMotionAvailable } from '../../motion/use-flags.ts';
import { readOfPerson, writeOfPerson } from '../per-person.ts';
import type { Known } from './facts.ts';

/**
 * Keeps one person's answer in a store that components read through a hook. A fetch first binds
 * the store to the person, taking over a yes from localStorage, and asks the service only while
 * the answer is unknown. Calls that come meanwhile share one request. An answer that arrives after
 * the person has changed goes to its caller but isn't kept.
 */
export const MADE_ONE_KEY = 'lx_made_video';

interface MadeOne {
  userId: string | null;
  answer: Known;
}

/** Of one person at a time. */
const held = createStore<MadeOne>({ userId: null, answer: 'unknown' });
let asking: Promise<Known> | null = null;

/** Without an answer, the next call asks again. */
export async function fetchMadeOne(
  userId: string | null | undefined,
  request: () => Promise<ExplainersAvailable>,
): Promise<Known> {
  if (!userId) return 'unknown';
  bind(userId);
  const { answer } = held.get();
  if (answer !== 'unknown') return answer;
  // bind has dropped the request of anybody else by now, so one that is still here belongs to
  // userId.
  asking ??= askFor(userId, request);
  return asking;
}

async function askFor(userId: string, request: () => Promise<ExplainersAvailable>): Promise<Known> {
  const isStillTheirs = (): boolean => held.get().userId === userId;
  // A rejected request, a feature that isn't enabled and a madeOne that is no boolean all become
  // 'unknown'.
  const answer = await request().then(
    ({ enabled, madeOne }) => (enabled === true && typeof madeOne === 'boolean' ? madeOne : 'unknown'),
    () => 'unknown' as const,
  );
  if (isStillTheirs()) {
    asking = null;
    held.set({ userId, answer });
    if (answer === true) writeDevice(userId);
  }
  return answer;
}

export function useVideoMadeOne(userId: string | null | undefined, isAvailable: boolean): Known {
  const now = useStore(held);
  useEffect(() => {
    if (isAvailable && userId) void fetchMadeOne(userId, askMotionAvailable);
  }, [isAvailable, userId]);
  // The store is bound in an effect, after the render, so it can still hold the person before.
  return isAvailable && now.userId === userId ? now.answer : 'unknown';
}

export function writeDevice(userId: string): void {
  try {
    localStorage.setItem(MADE_ONE_KEY, writeOfPerson(localStorage.getItem(MADE_ONE_KEY), userId, true));
  } catch {
    // The service still knows.
  }
}

function bind(userId: string): void {
  if (held.get().userId === userId) return;
  asking = null;
  // No mark on the device isn't a no: false turns into 'unknown', and the service gets asked.
  held.set({ userId, answer: hasMadeHere(userId) || 'unknown' });
}

function hasMadeHere(userId: string): boolean {
  try {
    return readOfPerson(localStorage.getItem(MADE_ONE_KEY), userId) === true;
  } catch {
    return false;
  }
}
