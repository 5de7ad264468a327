// The booking that a dashboard shows. Its changes are sent one after another, and each answer is shown at once.
import { useEffect, useMemo, useRef, useState } from 'react';
import type { BookingPatch, BookingState, BookingTools } from '#shared/service/booking.ts';
import { errText, statusOf } from '../../core/service/network-error.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import {
  type BookingFacts,
  type BookingPlace,
  callTool,
  isRefused,
  patchProfile,
  readBooking,
  reloadBooking,
  renameDataset,
} from './requests.ts';

/**
 * Settles when the service has made the change; rejects when it hasn't. A call that names more than what changes, such as all days
 * of the week, is made of the booking as it is by then: somebody else may have changed the rest since it was shown.
 */
export type OnToolCall = <Name extends keyof BookingTools>(
  name: Name,
  told: BookingTools[Name] | ((now: BookingFacts) => BookingTools[Name]),
) => Promise<void>;
export type OnProfilePatch = (patch: BookingPatch) => Promise<void>;

export interface Booking {
  phase: 'loading' | 'ready' | 'failed';
  error: string;
  facts: BookingFacts;
  /** What the booking is called. */
  name: string;
  /** Null as long as nobody has chosen one. */
  isSetUp: boolean;
  onToolCall: OnToolCall;
  onProfilePatch: OnProfilePatch;
  /** Where the service tells no id of the workspace's own booking, its name is kept on the screen only. */
  onRename(name: string): Promise<void>;
  /** Settles when all changes have been answered. */
  settled(): Promise<unknown>;
}

export function useBooking({ workspaceId, datasetId }: BookingPlace, isAllowed: boolean): Booking {
  const { t } = useTranslation();
  const [phase, setPhase] = useState<Booking['phase']>('loading');
  const [error, setError] = useState('');
  const [facts, setFacts] = useState<BookingFacts>({});
  const [isSetUp, setSetUp] = useState(false);
  const [name, setName] = useState('');
  const line = useRef<Promise<unknown>>(Promise.resolve());
  const words = useRef(t);
  words.current = t;

  const actions = useMemo(() => {
    const place = { workspaceId, datasetId };
    /** The workspace's own booking has an id from its first change on, where the service tells it. */
    let ownId = datasetId;
    let isNew = false;
    let nameForNew = '';
    let known: BookingFacts = {};
    const show = (told: BookingFacts) => {
      known = { ...known, ...told };
      setFacts((now) => ({ ...now, ...told }));
      ownId ??= told.dataset?.id ?? null;
      setName((now) => now || told.dataset?.name || '');
    };
    const inLine = <T>(send: () => Promise<T>): Promise<T> => {
      const answer = line.current.then(send);
      line.current = answer.catch(() => {});
      return answer;
    };
    const reload = () => inLine(() => reloadBooking(place)).then(show, () => {});
    const rename = async (wanted: string) => {
      if (!ownId || !wanted) return;
      await inLine(() => renameDataset(workspaceId, ownId!, wanted));
      // Its page and its address are made of what the service knows.
      if (!datasetId) await reload();
    };
    const change = async (send: () => Promise<BookingState>) => {
      const told = await inLine(send);
      show(told);
      if (!isNew) return;
      isNew = false;
      if (!nameForNew) void reload();
      // What it is really called then stands there.
      else rename(nameForNew).catch(() => setName(told.dataset?.name ?? ''));
    };
    return {
      place,
      show,
      reload,
      /** Nobody has set it up: it begins with its first change. */
      begin() {
        isNew = !datasetId;
      },
      onToolCall: ((tool, told) =>
        change(async () => {
          if (typeof told !== 'function') return callTool(place, tool, told);
          return callTool(place, tool, told({ ...known, ...(await reloadBooking(place)) }));
        })) as OnToolCall,
      onProfilePatch: (patch: BookingPatch) => change(() => patchProfile(place, patch)),
      async onRename(wanted: string) {
        if (isNew) nameForNew = wanted;
        await rename(wanted);
        setName(wanted);
      },
      settled: () => line.current,
    };
  }, [workspaceId, datasetId]);

  useEffect(() => {
    if (!isAllowed) return;
    let isWanted = true;
    const { place, show, reload, begin } = actions;
    readBooking(place).then(
      (found) => {
        if (!isWanted) return;
        show(found ?? {});
        setName(found?.dataset?.name ?? found?.profile?.metadata?.businessName ?? '');
        setSetUp(found?.profile?.onboardingComplete === true);
        setPhase('ready');
        if (!found) begin();
        else if (!place.datasetId) void reload();
      },
      (failure: unknown) => {
        if (!isWanted) return;
        const status = { status: statusOf(failure) };
        setError(isRefused(failure) ? words.current('booking.loadFailed', status) : errText(failure, ''));
        setPhase('failed');
      },
    );
    return () => {
      isWanted = false;
    };
  }, [actions, isAllowed]);

  return { phase, error, facts, name, isSetUp, ...actions };
}
