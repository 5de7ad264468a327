// When the first run opens, where it stands, and what stays of it. It opens by itself once, over a screen on which the person
// has begun nothing yet; from then on a door brings it back.

import { useEffect, useMemo, useRef, useState } from 'react';
import { isUndecided } from '#shared/teammate/records/asks.ts';
import { pendingConnectLink } from '../../../core/asks/connect-link.ts';
import { pendingInvite, readInviteCode } from '../../../core/asks/invite-stash.ts';
import { isDialogOpen } from '../../../core/kit/dialogs/keyboard-place.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { createStore, useStore } from '../../../core/store.ts';
import { useFirstScreenFacts } from '../../summon/folders/browser/first-screen-facts.ts';
import { awaitedAsk } from '../../thread/screen/open-ask.ts';
import { permBridge } from '../setup/perm-bridge.ts';
import type { OnboardingAnswer, OnboardingContext } from '../state/context.ts';
import { memoryAfter, type OnboardingMemory } from '../state/memory.ts';
import type { ProfileOptions } from '../state/profiles.ts';
import { isOn, rowsFor } from '../steps/allow/permissions.ts';
import { ctxFrom, isAlone, type RunState } from './context-from.ts';
import { takeLandNote } from './invite/land-note.ts';
import { isPutOff, putOff } from './put-off.ts';
import { isRunOpen, readRemembered, remember, remembered } from './remembered.ts';
import { beginRun, type OnboardingRun, runAfter, runBefore } from './run.ts';
import type { SeamEnv } from './seam-env.ts';

const log = createLogger('tm-onboard');

export type CloseReason = 'later' | 'done';

export interface HeldRun {
  run: OnboardingRun | null;
  context: OnboardingContext;
  /** Null when there is no way back. */
  back: (() => void) | null;
  answer(given: OnboardingAnswer): void;
  close(reason: CloseReason): void;
}

/** Counts up whenever the person wants to go on with the setup. */
const wanted = createStore(0);

export function openOnboarding(): void {
  wanted.update((times) => times + 1);
}

export function useOnboardRun(env: SeamEnv): HeldRun {
  const memory = useStore(remembered);
  const [run, setRun] = useState<OnboardingRun | null>(null);
  const options = useProfileOptions(env);
  const context = ctxFrom(env, memory ?? {}, run?.state);
  /** What each run begins with. */
  const given = useRef<RunState>({});
  const latest = useRef({ env, options });
  latest.current = { env, options };

  useEffect(() => {
    let isShown = true;
    const facts = [readRemembered(), permsToAsk(), hasPictures(latest.current.env.host)] as const;
    void Promise.all(facts).then(([read, permsAtStart, picturesChosen]) => {
      given.current = { permsAtStart, picturesChosen };
      if (!isShown || !read || read.finished || isPutOff() || isBusy()) return;
      const { env, options } = latest.current;
      setRun((held) => held ?? beginRun(ctxFrom(env, read, given.current), options, given.current));
    });
    return () => {
      isShown = false;
    };
  }, []);

  const isOpen = run !== null;
  useEffect(() => {
    isRunOpen.set(isOpen);
    return () => isRunOpen.set(false);
  }, [isOpen]);

  useEffect(
    () =>
      wanted.subscribe(() => {
        const { env, options } = latest.current;
        setRun((held) => held ?? setupLeft(env, remembered.get() ?? {}, options, given.current));
      }),
    [],
  );

  const back = run && runBefore(run, context);
  return {
    run,
    context,
    back: back && (() => setRun(back)),
    answer(given) {
      if (!run) return;
      log.info('[tm-onboard] answered', { step: given.step });
      remember((before) => memoryAfter(before, given, Date.now()));
      const next = runAfter(run, context, given);
      if (next) setRun(next);
      else finish();
    },
    close: (reason) => (reason === 'later' ? later() : finish()),
  };

  function later(): void {
    putOff();
    setRun(null);
  }

  function finish(): void {
    remember((before) => ({ ...before, finished: true }));
    setRun(null);
    const waiting = openAsks(env)[0];
    if (waiting) env.openThread(`person:${waiting.requester.userId}`);
  }
}

/** What the person would see if they opened the setup now; null when they are through. */
export function setupLeft(
  env: Pick<SeamEnv, 'tm' | 'host'>,
  memory: OnboardingMemory,
  options: ProfileOptions,
  state?: RunState,
): OnboardingRun | null {
  const context = ctxFrom(env, memory, state);
  const first = beginRun(context, options, state);
  // Without a service there is nobody with whom to share.
  return first ?? (isAlone(env.tm.state) ? null : beginRun(context, { ...options, explicit: true }, state));
}

export function useProfileOptions(env: Pick<SeamEnv, 'tm' | 'host'>): ProfileOptions {
  const { host, tm } = env;
  const { people, folders, sent } = tm.state;
  const { shareFolders, searchesHere } = host.caps;
  const { os, choseBrowser } = useFirstScreenFacts(
    !host.mine,
    searchesHere,
    people,
    folders.length,
    sent.length,
  );
  const asked = folders.length === 0 && openAsks(env).length > 0;
  return useMemo(
    () => ({ explicit: false, asked, canShareFolders: shareFolders, ownerIntent: os !== null && choseBrowser }),
    [asked, shareFolders, os, choseBrowser],
  );
}

/** The person's pictures are searched already. */
async function hasPictures({ mine }: SeamEnv['host']): Promise<boolean> {
  const folders = await mine?.folders?.().catch(() => []);
  return folders?.some(({ place }) => place === 'pictures') ?? false;
}

/** How many permissions of the system the first run would ask for. */
async function permsToAsk(): Promise<number> {
  const state = permBridge.available() ? await permBridge.state() : null;
  if (!state) return 0;
  const { platform, statuses, memory } = state;
  return rowsFor(platform, statuses, 'first-run', memory).filter(({ id }) => !isOn(statuses[id])).length;
}

function openAsks({ tm }: Pick<SeamEnv, 'tm'>) {
  return tm.state.received.filter(({ target }) => isUndecided(target));
}

/** The person writes, reads a dialog, or has come for something else. */
function isBusy(): boolean {
  const { activeElement } = document;
  const isWritten = activeElement instanceof HTMLInputElement || activeElement instanceof HTMLTextAreaElement;
  return (
    (isWritten && activeElement.value !== '') ||
    isDialogOpen() ||
    Boolean(awaitedAsk() ?? pendingConnectLink()) ||
    hasInvite()
  );
}

/** The person has come by an invitation into a team. */
export function hasInvite(): boolean {
  return [pendingInvite(), takeLandNote(false), readInviteCode(location.pathname, location.hash)].some(Boolean);
}
