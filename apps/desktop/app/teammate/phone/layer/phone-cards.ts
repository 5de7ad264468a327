// What the phone layer shows, one card at a time: an ask that the person answers from a notification, or files that other
// apps have shared to this one. It runs without a screen.
import { isUndecided, type ReceivedAsk } from '#shared/teammate/records/asks.ts';
import { createStore } from '../../../core/store.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { teammateMoments } from '../../thread/extensions/registry.ts';
import { decidedOver } from '../../thread/screen/decided-over.ts';
import { nativeBridge, type PhoneBridge } from '../native/capabilities.ts';
import type { OutboxItem } from '../native/phone-files.ts';
import { briefly, log } from '../native/phone-log.ts';
import { redeemToken, type ServiceCall } from '../native/phone-service.ts';
import { type PhoneSend, sendConfirmed } from '../native/send-confirmed.ts';
import { deviceProof } from './device-proof.ts';
import { findWaitingFrom } from './find-waiting.ts';
import { type OfferedFile, offeredFile } from './offered-file.ts';
import type { PhoneIntent } from './phone-intent.ts';

export type PhoneHost = Pick<
  TeammateHost,
  'askById' | 'openOffer' | 'decide' | 'schedule' | 'myDevices' | 'sendChosenFiles' | 'workspaces' | 'received'
>;

export interface PhoneCard {
  /** Another card has another one. */
  id: number;
  shows:
    | 'loading'
    /** The ask's file, and a button that sends it. */
    | 'confirm'
    /** An ask that can't be decided here. */
    | 'thread'
    | 'face-id'
    | 'sending'
    | 'sent'
    | 'failed'
    /** An ask that was answered before, or taken back. */
    | 'gone'
    /** Shared files, and who waits for them. The next two: nobody does, or it couldn't be looked up. */
    | 'outbox'
    | 'outbox-nobody'
    | 'outbox-unknown'
    | 'outbox-sent';
  askId: string | null;
  result: PhoneSend;
  held: OfferedFile['held'];
  files: File[];
  /** For whom these were shared, by their handle. */
  p: OutboxItem['p'];
  /** A press that was meant for the card before it does nothing until then. */
  deafUntil: number;
}

export interface PhoneCardsOptions {
  host: PhoneHost;
  api: ServiceCall;
  openAsk(askId: string): void;
  /** Shared files have gone out, or the person has closed their card. */
  onSharedOver?(item: OutboxItem): void;
  bridge?: PhoneBridge;
}

/** Until then, a press was meant for the card that stood there before. */
const DEAF_MS = 400;
const CLOSE_AFTER_MS = 2200;
/** What holds a card only until the computer has told more. */
const MAY_CHANGE: ReadonlySet<OfferedFile['held']> = new Set(['nothing', 'reading', 'unconfirmed']);
const FAILED: PhoneSend = { step: 'failed', reason: 'error' };

/**
 * What other apps have shared to this one, until it is sent or its card is closed. The phone's program has forgotten it: it
 * waits here, also while the teammate's screen is left.
 */
let shared: readonly OutboxItem[] = [];

export function phoneCards(options: PhoneCardsOptions) {
  const { host, api, openAsk, onSharedOver, bridge = nativeBridge } = options;
  const card = createStore<PhoneCard | null>(null);
  let count = 0;
  /** A send or a question for the fingerprint is running. */
  let isBusy = false;
  /** What waits until the card may be replaced. */
  let next: (() => void) | null = null;
  let closing: ReturnType<typeof setTimeout> | undefined;
  let isShowingShared = false;

  /** Changes the card only while it is the one shown. */
  function patch(id: number, change: Partial<PhoneCard>): void {
    card.update((now) => (now?.id === id ? { ...now, ...change } : now));
  }

  function put(given: Partial<PhoneCard>): PhoneCard {
    clearTimeout(closing);
    const deafUntil = card.get() ? performance.now() + DEAF_MS : 0;
    const blank = { askId: null, result: {}, held: null, files: [], p: null };
    const made: PhoneCard = { ...blank, id: ++count, shows: 'loading', deafUntil, ...given };
    card.set(made);
    return made;
  }

  function close(): void {
    if (isBusy) return;
    clearTimeout(closing);
    card.set(null);
    runNext();
  }

  function finishSoon(id: number): void {
    closing = setTimeout(() => card.get()?.id === id && close(), CLOSE_AFTER_MS);
  }

  /** Shared files that haven't gone lie nowhere else. */
  function mustStay(): boolean {
    const shown = card.get();
    return isBusy || (shown !== null && shown.files.length > 0 && shown.shows !== 'outbox-sent');
  }

  /** Runs at once, or when the card may be replaced. Of several that wait, the last one comes. */
  function whenFree(run: () => void): void {
    if (mustStay()) next = run;
    else run();
  }

  function runNext(): void {
    if (!next || mustStay()) return;
    const waiting = next;
    next = null;
    waiting();
  }

  async function busy(run: () => Promise<void>): Promise<void> {
    isBusy = true;
    try {
      await run();
    } finally {
      isBusy = false;
      runNext();
    }
  }

  function run(intent: PhoneIntent | null): void {
    if (!intent) return;
    if (intent.action === 'send' || intent.action === 'look') whenFree(() => void show(intent));
    else openAsk(intent.askId);
  }

  /** Only a notification's own button sends without a further press, and only what is surely meant and not private. */
  async function show(intent: PhoneIntent): Promise<void> {
    const { id } = put({ askId: intent.askId });
    try {
      const [isGenuine, ask] = await Promise.all([
        intent.token ? deviceProof(bridge).then((device) => redeemToken(api, intent, device)) : false,
        host.askById?.(intent.askId, 'received'),
      ]);
      if (!isReceived(ask) || !isOpen(ask)) return patch(id, { shows: 'gone' });
      const opened = await host.openOffer(ask);
      if (opened.state === 'failed') return patch(id, { shows: 'failed', result: { ask, ...FAILED } });
      if (opened.state !== 'opened') {
        const held = opened.state === 'none' ? 'nothing' : 'unconfirmed';
        return patch(id, { shows: 'thread', result: { ask }, held });
      }
      const { send, held } = offeredFile(ask, opened.offer, bridge);
      patch(id, { result: send, held, shows: send.candidate ? 'confirm' : 'thread' });
      const isSure = held === null && send.risk !== 'high';
      if (intent.action === 'send' && isGenuine && isSure && card.get()?.id === id) await onSend();
    } catch (error) {
      log.warn('ask not shown', { message: briefly(error) });
      patch(id, { shows: 'failed', result: FAILED });
    }
  }

  async function onSend(): Promise<void> {
    const shown = card.get();
    if (!shown?.result.candidate || isBusy) return;
    const { id } = shown;
    const targetId = shown.result.ask!.target.id;
    await busy(async () => {
      const result = await sendConfirmed(shown.result, {
        host,
        bridge,
        onStep(step) {
          patch(id, { shows: step });
          if (step === 'sending') teammateMoments.liftOff(targetId, 'phone');
        },
      });
      if (result.step !== 'sent') teammateMoments.releaseLiftOff(targetId);
      else {
        const { name: title, ref } = shown.result.candidate!;
        decidedOver.set({ targetId, decision: 'send', note: { title, ref } });
      }
      const isLate = result.reason === 'answered';
      patch(id, { result, shows: isLate ? 'gone' : (result.step ?? 'failed') });
      // Whoever waits for a computer to come online is told so.
      if (result.step === 'sent' && result.computerOnline !== false) finishSoon(id);
    });
  }

  /** Fails as the host does. */
  async function send(files: File[]): Promise<void> {
    const shown = card.get();
    const targetId = shown?.result.ask?.target.id;
    if (!shown || !targetId || isBusy) return;
    const item = shared.find((one) => one.files === shown.files);
    await busy(async () => {
      // Nobody is asked about them again while they are on their way.
      drop(item);
      patch(shown.id, { shows: 'sending' });
      teammateMoments.liftOff(targetId, 'phone');
      try {
        await host.sendChosenFiles!(targetId, files);
        // The page may be gone before its card is.
        if (item) onSharedOver?.(item);
        const note = files.length === 1 ? { note: { title: files[0]!.name } } : {};
        decidedOver.set({ targetId, decision: 'send', ...note });
        patch(shown.id, { shows: 'outbox-sent' });
        finishSoon(shown.id);
      } catch (error) {
        if (item) shared = [item, ...shared];
        teammateMoments.releaseLiftOff(targetId);
        patch(shown.id, { shows: 'outbox', result: { ...shown.result, step: 'failed', reason: 'error' } });
        throw error;
      }
    });
  }

  /** One after the other, each when no card is shown; also those that were left when the screen went. */
  async function showOutbox(items: readonly OutboxItem[]): Promise<void> {
    shared = [...shared, ...items.filter(({ files }) => files.length > 0)];
    if (isShowingShared) return;
    isShowingShared = true;
    for (let item = shared[0]; item; item = shared[0]) {
      const about = await whoWaits(item.p);
      while (card.get()) await cardChange();
      const { id } = put({ ...item, ...about });
      while (card.get()?.id === id) await cardChange();
      // One that was sent is over already.
      if (shared.includes(item)) onSharedOver?.(item);
      drop(item);
    }
    isShowingShared = false;
  }

  async function whoWaits(p: OutboxItem['p']): Promise<Partial<PhoneCard>> {
    if (!p || !host.sendChosenFiles) return { shows: 'outbox-nobody' };
    try {
      await host.workspaces();
    } catch (error) {
      log.warn('outbox lookup failed', { message: briefly(error, 40) });
      return { shows: 'outbox-unknown' };
    }
    const ask = await findWaitingFrom(host, p);
    return ask ? { shows: 'outbox', askId: ask.id, result: { ask } } : { shows: 'outbox-nobody' };
  }

  /** Once more, when it couldn't be looked up. */
  async function lookWhoWaits(): Promise<void> {
    const shown = card.get();
    if (shown?.shows !== 'outbox-unknown') return;
    patch(shown.id, { shows: 'loading' });
    patch(shown.id, await whoWaits(shown.p));
  }

  function cardChange(): Promise<void> {
    return new Promise((resolve) => {
      const stop = card.subscribe(() => {
        stop();
        resolve();
      });
    });
  }

  return {
    card,
    run,
    /** The computer may have found something by now. */
    lookAgain(askId: string): void {
      const shown = card.get();
      if (shown?.askId === askId && shown.shows === 'thread' && MAY_CHANGE.has(shown.held)) {
        void show({ askId, action: 'look', token: null });
      }
    },
    /** What a press does, unless it was meant for the card that stood there before. */
    pressed(act: () => unknown): void {
      if (performance.now() >= (card.get()?.deafUntil ?? 0)) act();
    },
    onSend,
    send,
    showOutbox,
    lookWhoWaits,
    close,
    /** The ask in its thread, where everything can be decided. */
    openThread(): void {
      const askId = card.get()?.askId;
      close();
      if (askId) openAsk(askId);
    },
  };
}

function drop(item: OutboxItem | undefined): void {
  shared = shared.filter((one) => one !== item);
}

export type PhoneCards = ReturnType<typeof phoneCards>;

function isReceived(ask: unknown): ask is ReceivedAsk {
  return typeof ask === 'object' && ask !== null && 'target' in ask;
}

function isOpen({ target, expiresAt }: ReceivedAsk): boolean {
  return isUndecided(target) && Date.parse(expiresAt) > Date.now();
}
