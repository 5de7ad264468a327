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

/** Settles when the service has made the change; rejects when it hasn't. */
export type OnToolCall = <Name extends keyof BookingTools>(
  name: Name,
  told: BookingTools[Name],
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
  /** Of the workspace's own booking, the name is kept on the screen only. */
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
    const show = (told: BookingFacts) => setFacts((now) => ({ ...now, ...told }));
    const inLine = <T>(send: () => Promise<T>): Promise<T> => {
      const answer = line.current.then(send);
      line.current = answer.catch(() => {});
      return answer;
    };
    const change = (send: () => Promise<BookingState>) => inLine(send).then(show);
    return {
      place,
      show,
      reload: () => inLine(() => reloadBooking(place)).then(show, () => {}),
      onToolCall: ((tool, told) => change(() => callTool(place, tool, told))) as OnToolCall,
      onProfilePatch: (patch: BookingPatch) => change(() => patchProfile(place, patch)),
      async onRename(wanted: string) {
        if (datasetId) await inLine(() => renameDataset(workspaceId, datasetId, wanted));
        setName(wanted);
      },
      settled: () => line.current,
    };
  }, [workspaceId, datasetId]);

  useEffect(() => {
    if (!isAllowed) return;
    let isWanted = true;
    const { place, show, reload } = actions;
    readBooking(place).then(
      (found) => {
        if (!isWanted) return;
        show(found ?? {});
        setName(found?.dataset?.name ?? found?.profile?.metadata?.businessName ?? '');
        setSetUp(found?.profile?.onboardingComplete === true);
        setPhase('ready');
        if (found && !place.datasetId) void reload();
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
