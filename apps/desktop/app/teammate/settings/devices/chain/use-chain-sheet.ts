// What the sheet over the person's log of devices knows and does. Each action reads the log anew when it has ended.
import { useCallback, useEffect, useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { ChainDevice, ChainShown, ChainUi, CodeJoin, JoinState } from '#shared/teammate/chain/chain-ui.ts';
import { showToast } from '../../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { isGivenUp } from '../../../../core/service/failure-words.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import type { FreshSignIn } from '../../account/sign-in-again/fresh-sign-in.tsx';
import { orNull, waitFor } from './join-loops.ts';

export type Join =
  | { step: 'code'; code: string | null }
  | { step: 'link' }
  | { step: 'shown'; qr: string | null }
  | { step: 'joined' }
  | { step: 'failed'; why: 'refused' | 'expired' | 'error' };

/** A device that is to go, with those that it has brought in. */
export interface Removal {
  id: string;
  name: string;
  isThis: boolean;
  added: readonly ChainDevice[];
  keep: ReadonlySet<string>;
}

export interface ChainSheetOptions {
  chain: ChainUi;
  removeId?: string | null;
  onJoined?(): void;
  /** Lets the person sign in again, where that is asked for. */
  again: FreshSignIn['run'];
  t: Translate;
  /** What a device without a name is called. */
  nameOf(device: ChainDevice & { name?: string | null }): string;
}

/** How long the first device may take before the sheet says that something is in the way. */
const STALLED_MS = 20_000;

export function useChainSheet({ chain, removeId, onJoined, again, t, nameOf }: ChainSheetOptions) {
  const [shown, setShown] = useState<ChainShown | 'unread' | null>(null);
  const [join, setJoin] = useState<Join | null>(null);
  const [note, setNote] = useState('');
  const [beginning, setBeginning] = useState(false);
  const [isStalled, setStalled] = useState(false);
  const [runs, setRuns] = useState(0);
  const [reachId, setReachId] = useState<string | null>(null);
  const [removal, setRemoval] = useState<Removal | null>(null);
  const [startingOver, setStartingOver] = useState(false);
  const flow = useRef<CodeJoin | null>(null);
  const isOpen = useRef(false);
  const waiting = { pollMs: chain.pollMs, goesOn: () => isOpen.current };

  const load = useCallback(async (): Promise<void> => {
    const now = await chain.view().catch((error): 'unread' => {
      log.warn('my devices not read', { code: errCode(error) });
      return 'unread';
    });
    if (isOpen.current) setShown(now);
  }, [chain]);
  useEffect(() => {
    isOpen.current = true;
    void load();
    return () => {
      isOpen.current = false;
    };
  }, [load]);

  const status = typeof shown === 'object' ? shown?.status : undefined;
  const isJoined = status !== undefined && isMember({ status });
  // A log that was just begun is there a moment later.
  useEffect(() => {
    if (!runs || status !== 'none') return;
    const again = setInterval(load, chain.pollMs);
    const late = setTimeout(() => setStalled(true), STALLED_MS);
    return () => {
      clearInterval(again);
      clearTimeout(late);
    };
  }, [runs, status, load, chain]);

  const askToRemove = useCallback(
    async (id: string): Promise<void> => {
      const device = typeof shown === 'object' && shown?.devices.find(({ deviceId }) => deviceId === id);
      // Those that it has added go with it unless they are kept, so nobody is asked without having seen them.
      const added = await Promise.resolve(chain.addedBy(id)).catch((error) => {
        log.warn('devices that one has added not read', { code: errCode(error) });
        return null;
      });
      if (!isOpen.current) return;
      if (!added) return setNote(t('teammate.mydev.removeFailed'));
      const name = device ? nameOf(device) : '';
      const isThis = device ? device.isThis : false;
      // What a lost computer has added may be anybody's; what was added here is the person's.
      const keep = new Set(isThis ? added.map(({ deviceId }) => deviceId) : []);
      setRemoval({ id, name, isThis, added, keep });
    },
    [chain, shown, nameOf, t],
  );
  // The sheet was opened for it.
  const asked = useRef<string | null>(null);
  useEffect(() => {
    if (!removeId || !isJoined || asked.current === removeId) return;
    asked.current = removeId;
    void askToRemove(removeId);
  }, [removeId, isJoined, askToRemove]);

  /** Whoever has closed the sheet believes that it is done. */
  function fail(words: string, name = t('teammate.mydev.title')): void {
    if (isOpen.current) setNote(words);
    else showToast(`${name}: ${words}`, { kind: 'error' });
  }

  /** Until the other device has said yes or no. */
  async function poll(once: () => Promise<JoinState>): Promise<void> {
    const found = await waitFor(
      orNull(async () => {
        const state = await once();
        return state === 'waiting' ? null : state;
      }),
      waiting,
    );
    if (found === 'left') return;
    if (found === 'expired') return setJoin({ step: 'failed', why: 'expired' });
    if (found.answer === 'refused') return setJoin({ step: 'failed', why: 'refused' });
    setJoin({ step: 'joined' });
    onJoined?.();
    await load();
  }

  return {
    shown,
    load,
    join,
    poll,
    note,
    setNote,
    beginning,
    isStalled,
    reachId,
    removal,
    setRemoval,
    askToRemove,
    startingOver,

    async first(run: () => Promise<void>): Promise<void> {
      setBeginning(true);
      setStalled(false);
      try {
        await run();
      } catch (error) {
        log.warn('first device not started', { code: codeIn(error) });
        fail(t('teammate.mydev.refused'));
      }
      if (!isOpen.current) return;
      setBeginning(false);
      setRuns((before) => before + 1);
      await load();
    },

    async setReach(id: string, whole: boolean): Promise<void> {
      if (!chain.setTabReach) return;
      setReachId(id);
      try {
        await chain.setTabReach(id, whole);
      } catch (error) {
        log.warn('tab reach not changed', { device: id.slice(0, 8), message: errCode(error) });
        fail(t('teammate.mydev.tabFailed'));
      }
      await load();
      if (isOpen.current) setReachId(null);
    },

    async startCode(): Promise<void> {
      if (!chain.joinByCode) return;
      setJoin({ step: 'code', code: null });
      try {
        const opened = await chain.joinByCode();
        flow.current = opened;
        const found = await waitFor(orNull(opened.code), waiting);
        if (found === 'expired') setJoin({ step: 'failed', why: 'expired' });
        else if (found !== 'left') setJoin({ step: 'code', code: found.answer });
      } catch (error) {
        log.warn('code pairing not opened', { message: errCode(error) });
        setJoin({ step: 'failed', why: 'error' });
      }
    },

    /** By a code that the person takes to the computer. */
    async startShown(): Promise<void> {
      if (!chain.joinShowQr) return;
      setJoin({ step: 'shown', qr: null });
      try {
        const { qr, poll: once } = await chain.joinShowQr();
        if (!isOpen.current) return;
        setJoin({ step: 'shown', qr });
        await poll(once);
      } catch (error) {
        log.warn('pairing code not shown', { message: errCode(error) });
        setJoin({ step: 'failed', why: 'error' });
      }
    },

    /** By the link that the computer has shown. */
    async startLink(link: string): Promise<void> {
      setJoin({ step: 'link' });
      try {
        const joining = await chain.joinScanQr?.(link);
        if (joining) await poll(joining.poll);
        else setJoin({ step: 'failed', why: 'refused' });
      } catch (error) {
        log.warn('link not followed', { message: errCode(error) });
        setJoin({ step: 'failed', why: 'error' });
      }
    },

    /** The person has seen the same code on both. */
    confirmCode: (): Promise<void> => poll(() => flow.current!.confirm()),

    async remove(): Promise<void> {
      if (!removal) return;
      try {
        await chain.remove(removal.id, [...removal.keep]);
        setNote(t('teammate.mydev.removed', { name: removal.name }));
        setRemoval(null);
        await load();
      } catch (error) {
        log.warn('device not removed', { message: errCode(error) });
        fail(t('teammate.mydev.removeFailed'), removal.name);
      }
    },

    async startOver(): Promise<void> {
      if (!chain.startOver) return;
      setStartingOver(true);
      try {
        await again(() => startOver(chain));
        setNote(t('teammate.mydev.startOverDone'));
        await load();
      } catch (error) {
        const code = codeIn(error);
        log.warn('start over failed', { code });
        if (!isGivenUp(error)) {
          fail(t(code.includes(FRESH) ? 'teammate.mydev.signInAgain' : 'teammate.mydev.refused'));
        }
      }
      if (isOpen.current) setStartingOver(false);
    },

    /** Somebody else has started over, and it wasn't the person. */
    async rejectReset(): Promise<void> {
      try {
        await chain.rejectReset?.();
      } catch (error) {
        log.warn('start over not refused', { code: codeIn(error) });
        fail(t('teammate.mydev.refused'));
      }
      await load();
    },
  };
}

export function isMember({ status }: Pick<ChainShown, 'status'>): boolean {
  return status === 'member' || status === 'reset-pending';
}

export type ChainSheet = ReturnType<typeof useChainSheet>;

const FRESH = 'FreshSignIn';

/** The computer's own program says it in a sentence. */
async function startOver(chain: ChainUi): Promise<void> {
  try {
    await chain.startOver?.();
  } catch (error) {
    throw codeIn(error).includes(FRESH) ? Object.assign(new Error(FRESH), { code: FRESH }) : error;
  }
}

function codeIn(error: unknown): string {
  const { code, data, message } = Object(error) as { code?: unknown; data?: unknown; message?: unknown };
  const named = code ?? Object(data).error ?? message;
  return String(named ?? '').slice(0, 40);
}

const log = createLogger('teammate');
