// Two switches of the service: whether videos are made of slides and files, and whether explainers are. Their doors show only
// while they are on. Until the service has answered, its last answer holds.
import { useEffect, useState } from 'react';
import type { ExplainersAvailable } from '#shared/service/explainers.ts';
import type { PlatformFlags } from '#shared/service/platform-flags.ts';
import { deviceStorage } from '../core/host/device-storage.ts';
import { isLocalContext } from '../core/host/host.ts';
import { createLogger } from '../core/log/logger.ts';
import { apiBase } from '../core/service/api-address.ts';
import { ask } from '../core/service/ask.ts';
import { clientFlags } from '../core/service/platform-flags.ts';
import { MOTION_KEY, recallSwitch, SLIDES_VIDEO_KEY } from './flags.ts';

const PATIENCE_MS = 6000;

export interface MotionFlag {
  on: boolean;
  /** The service has decided it. */
  known: boolean;
}

const log = createLogger('motion');

/** On this computer they always are: no service is asked. */
export function useSlidesVideoFlagFor(userId: string | null | undefined): boolean {
  const isLocal = isLocalContext();
  const [isOn, setOn] = useState(() => Boolean(userId) && recallSwitch(SLIDES_VIDEO_KEY));
  useEffect(() => {
    setOn(Boolean(userId) && recallSwitch(SLIDES_VIDEO_KEY));
    if (!userId || isLocal) return;
    const stop = new AbortController();
    void askSlidesVideo(stop.signal).then((on) => on !== null && setOn(on));
    return () => stop.abort();
  }, [userId, isLocal]);
  return isOn || isLocal;
}

export function useMotionFlag(userId: string | null | undefined, isGuest: boolean): MotionFlag {
  const [flag, setFlag] = useState<MotionFlag>(() => ({ on: recallSwitch(MOTION_KEY), known: false }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: a guest who makes an account keeps the id, and is asked for anew.
  useEffect(() => {
    setFlag({ on: recallSwitch(MOTION_KEY), known: false });
    const stop = new AbortController();
    void askMotionFlag(userId, stop.signal).then((on) => on !== null && setFlag({ on, known: true }));
    return () => stop.abort();
  }, [userId, isGuest]);
  return flag;
}

/** Null once the signal has come: then the answer is nobody's. */
export async function askSlidesVideo(signal?: AbortSignal): Promise<boolean | null> {
  const on = await readFlag('client', 'slidesVideo', signal).catch((error) => {
    if (!signal?.aborted) log.warn('[slides-video-flag] read failed — hiding the doors', nameOf(error));
    return false;
  });
  return signal?.aborted ? null : keep(SLIDES_VIDEO_KEY, on === true);
}

/** Without a person it asks what everybody may know. Null once the signal has come. */
export async function askMotionFlag(
  userId: string | null | undefined,
  signal?: AbortSignal,
): Promise<boolean | null> {
  const on = await readFlag(userId ? 'client' : 'public', 'motionExplainers', signal).catch((error) => {
    if (!signal?.aborted) log.warn('[motion-flag] read failed — hiding the doors', nameOf(error));
    return false;
  });
  if (on === undefined) log.warn('[motion-flag] unreadable answer — hiding the doors');
  return signal?.aborted ? null : keep(MOTION_KEY, on === true);
}

/** Whether this person can have explainers made, and has made one. Never fails. */
export async function askMotionAvailable(): Promise<ExplainersAvailable> {
  const options = { noRetry: true, silent: true, credentials: 'include' } as const;
  const answer = await ask('GET /motion/explainers/available', {}, options).catch(() => null);
  const madeOne = answer?.madeOne;
  return { enabled: answer?.enabled === true, ...(typeof madeOne === 'boolean' && { madeOne }) };
}

/** What the service says of the switch; undefined when it doesn't answer properly. Fails when it can't be reached. */
async function readFlag(
  who: 'client' | 'public',
  flag: keyof PlatformFlags,
  signal?: AbortSignal,
): Promise<unknown> {
  if (who === 'client') {
    const own = await clientFlags();
    return own ? (own[flag] ?? null) : undefined;
  }
  const late = AbortSignal.timeout(PATIENCE_MS);
  const response = await fetch(`${apiBase()}/platform-flags/public`, {
    credentials: 'include',
    signal: signal ? AbortSignal.any([signal, late]) : late,
  });
  if (!response.ok) return undefined;
  const flags = (await response.json()) as Record<string, unknown> | null;
  return flags?.[flag] ?? null;
}

function keep(key: string, on: boolean): boolean {
  try {
    deviceStorage()?.setItem(key, on ? '1' : '0');
  } catch {
    // The next start asks again.
  }
  return on;
}

function nameOf(error: unknown): string {
  return error instanceof Error ? error.name : 'unknown';
}
