// Whether a person has the bar in which they ask for a change of the page. The service decides; what is set on this device wins.
import { useEffect, useState } from 'react';
import { deviceStorage } from '../../core/host/device-storage.ts';
import { createLogger } from '../../core/log/logger.ts';
import { clientFlags } from '../../core/service/platform-flags.ts';

export type BarVariant = 'bar' | 'control';

export interface PageFacts {
  /** The page is written in, and Vyr can be asked about it. */
  canAsk: boolean;
  /** Vyr works on this computer: no service is asked whether there is a bar. */
  isPrivate: boolean;
}

export interface PageChangeBarState {
  show: boolean;
  variant: BarVariant | null;
  /** The variant has been read for this very person. */
  known: boolean;
}

export const OVERRIDE_KEY = 'lx_page_change_bar';

const log = createLogger('page-change-bar');
let read: { userId: string; variant: BarVariant | null } | null = null;

export async function loadPageChangeBarVariant(userId: string): Promise<BarVariant | null> {
  const own = override();
  if (own) return own;
  if (read?.userId === userId) return read.variant;
  try {
    const flags = await clientFlags();
    const isOn = asVariant(flags?.pageChangeBarVariant) !== null;
    read = { userId, variant: isOn ? 'bar' : null };
    return read.variant;
  } catch (error) {
    log.warn('[page-change-bar] variant read failed', String(error).slice(0, 120));
    return null;
  }
}

export function usePageChangeBar(userId: string | undefined, facts: PageFacts): PageChangeBarState {
  const [answer, setAnswer] = useState<{ userId: string; variant: BarVariant | null } | null>(null);
  const { isPrivate } = facts;
  useEffect(() => {
    if (!userId || isPrivate) return;
    let isWanted = true;
    void loadPageChangeBarVariant(userId).then((variant) => isWanted && setAnswer({ userId, variant }));
    return () => {
      isWanted = false;
    };
  }, [userId, isPrivate]);
  const known = isPrivate || (userId !== undefined && answer?.userId === userId);
  const variant = isPrivate ? (override() ?? 'bar') : known ? answer!.variant : null;
  return { show: showsBar(facts, variant), variant, known };
}

export function showsBar({ canAsk }: PageFacts, variant: BarVariant | null): boolean {
  return canAsk && variant === 'bar';
}

function override(): BarVariant | null {
  try {
    return asVariant(deviceStorage()?.getItem(OVERRIDE_KEY));
  } catch {
    return null;
  }
}

function asVariant(value: unknown): BarVariant | null {
  return value === 'bar' || value === 'control' ? value : null;
}
