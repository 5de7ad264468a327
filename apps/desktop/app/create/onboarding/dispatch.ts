// The public feed sends people into the application with something to do: to make a site of the feed their own, or to build what
// they have asked for there. It is done once.
import { useEffect, useRef } from 'react';
import { addressQuery, editQuery } from '../../core/address/address-bar.ts';
import { parseOnboarding } from '../../core/address/onboarding-address.ts';
import { kindNamed } from '../../core/kinds/kinds.ts';
import {
  PENDING_KIND_KEY,
  PENDING_MATERIALS_KEY,
  PENDING_PROMPT_KEY,
  PENDING_SITE_KEY,
  takeFromFeed,
} from './feed-stash.ts';

export type OnboardingJob =
  | { kind: 'clone-site'; site: string }
  /** The prompt is empty when the tab has lost it. `makes`: as in `PendingRequest`. */
  | { kind: 'AI-prompt'; prompt: string; materialIds: string[]; makes: string | null; isFromApp: boolean };

export interface OnboardingDispatch {
  /** The person is in the application. */
  ready: boolean;
  run(job: OnboardingJob): void;
}

export function useOnboardingDispatch({ ready, run }: OnboardingDispatch): void {
  const latest = useRef(run);
  latest.current = run;
  useEffect(() => {
    const job = ready ? takeOnboardingJob() : null;
    if (job) latest.current(job);
  }, [ready]);
}

/** It has left the address and the tab's storage by then, so that nothing does it a second time. */
export function takeOnboardingJob(): OnboardingJob | null {
  const { mode, site } = parseOnboarding();
  if (mode === 'AI-prompt') {
    const isFromApp = addressQuery().get('from') === 'app';
    leaveAddress();
    const kind = takeFromFeed(PENDING_KIND_KEY);
    const makes = kind && kindNamed('format', kind) ? kind : null;
    const materialIds = idsIn(takeFromFeed(PENDING_MATERIALS_KEY));
    return {
      kind: mode,
      prompt: takeFromFeed(PENDING_PROMPT_KEY)?.trim() ?? '',
      materialIds,
      makes,
      isFromApp,
    };
  }
  if (mode !== null && mode !== 'clone-site') return null;
  const kept = takeFromFeed(PENDING_SITE_KEY);
  if (mode) leaveAddress();
  const slug = (mode && site) || kept;
  return slug ? { kind: 'clone-site', site: slug } : null;
}

function leaveAddress(): void {
  editQuery((params) => {
    for (const name of ['onboarding', 'site', 'step', 'from']) params.delete(name);
    return true;
  });
}

function idsIn(text: string | null): string[] {
  try {
    const ids: unknown = JSON.parse(text ?? '[]');
    return Array.isArray(ids) ? ids.filter((id) => typeof id === 'string') : [];
  } catch {
    return [];
  }
}
