// Sends asks and takes them back. An ask stands on the screen from the moment of its press, whatever the line is like.
import { errCode } from '#shared/crypto/err-code.ts';
import { isLocalId, newLocalId, requestIdOf } from '#shared/teammate/lifecycle/local-id.ts';
import { optimisticAsk } from '#shared/teammate/lifecycle/optimistic-ask.ts';
import type { AskScope, TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import { type AskOutbox, type AskOutcome, createAskOutbox, type NewPress } from '../../core/asks/ask-outbox.ts';
import type { AskOutboxEntry } from '../../core/asks/kept-presses.ts';
import { createLogger } from '../../core/log/logger.ts';
import type { ReadJob } from './frame-scheduler.ts';
import { type ModelCore, without } from './model-state.ts';
import { askedIsOnline } from './people-reads.ts';
import { outboxStore } from './stores/outbox-store.ts';

/**
 * Only filled fields are copied into a press: an empty `toUserIds` list or an empty `reason` is
 * left out of the input.
 */
export interface AskWords {
  scope: AskScope;
  toUserId?: string;
  /** With the scope "people". */
  toUserIds?: string[];
  text: string;
  reason?: string;
}

export interface AskView {
  /** As shown until the service answers. */
  person?: TeammatePerson;
  /** The client's connection that the ask goes through. */
  connectionId?: string;
}

/**
 * A press shows a placeholder under a local id, goes out through the user's outbox, and is swapped
 * for the service's ask once it gets through. The outbox's callbacks and `ask` share the work, so
 * each of them finds the placeholder by its client id.
 */
export function asking(core: ModelCore, add: (job: ReadJob) => void, storeOf = outboxStore) {
  const { host, store, patch, order } = core;
  /** The first outcomes that are still waited for. */
  const pending = new Map<string, Promise<AskOutcome>>();
  /** What became of a press, for whoever still holds its first id. */
  const sentAs = new Map<string, string>();
  let box: { userId: string; outbox: AskOutbox } | null = null;

  const readSent = (askId: string) => add({ kind: 'ask', askId, box: 'sent' });

  // There is one outbox per user. When another user is signed in, the old one is disposed of
  // before the new one is made. Without a user the answer is null, and callers must do without.
  function outbox(): AskOutbox | null {
    const userId = store.get().me?.userId;
    if (!userId) return null;
    if (box?.userId === userId) return box.outbox;
    box?.outbox.dispose();
    const { cancelRequest } = host;
    box = {
      userId,
      outbox: createAskOutbox({
        userId,
        store: storeOf(),
        send,
        // A press that was cancelled while it was being sent exists at the service by now, so it
        // is cancelled there by its real id. The error is thrown on, so that the outbox hears of
        // the failure too.
        onSent(entry, ask, cancelled) {
          if (!cancelled) return swapIn(entry.clientId, ask, entry.attempts > 1);
          dropLocal(entry.clientId);
          return host.cancel(ask.id).then(
            () => readSent(ask.id),
            (error) => {
              log.warn('[teammate-cancel] cancel after send failed', { code: errCode(error) });
              throw error;
            },
          );
        },
        onStage: (entry, stage) => setLocalStage(entry.clientId, stage),
        // The first refusal is left to `ask`, which drops the placeholder and throws. A later one
        // has no caller waiting, so the ask stays on the screen as refused.
        onRefused: (entry, _error, first) => first || setLocalStage(entry.clientId, 'refused'),
        ...(cancelRequest && {
          cancelRemote: async ({ clientId }: AskOutboxEntry) => ({
            askId: await cancelRequest.call(host, requestIdOf(clientId) ?? ''),
          }),
        }),
        onWithdrawn: (_entry, askId) => askId && readSent(askId),
        // Without a mark nothing tells what became of the press, so both lists are read again.
        onGone(entry, mark) {
          if (mark?.why === 'refused') return setLocalStage(entry.clientId, 'refused');
          dropLocal(entry.clientId);
          if (!mark) add({ kind: 'lists' });
          else if (mark.why === 'sent' && mark.askId) readSent(mark.askId);
        },
        log,
      }),
    };
    return box.outbox;
  }

  // The request id is derived from the client id, so every attempt at one press carries the same
  // one.
  function send({ clientId, workspaceId, input }: Pick<AskOutboxEntry, 'clientId' | 'workspaceId' | 'input'>) {
    const clientRequestId = requestIdOf(clientId);
    return host.ask({ ...input, workspaceId, ...(clientRequestId && { clientRequestId }) });
  }

  /** The service's ask takes the place of the one that stood for it. */
  function swapIn(clientId: string, ask: TeammateAsk, wasDelayed: boolean): void {
    // Noted before the list changes, so that `cancel` can still resolve the local id when a caller
    // holds on to it.
    sentAs.set(clientId, ask.id);
    order.stamp(`s:${ask.id}`);
    patch(({ sent, live, people, workspaceId, me }) => {
      // A read may have brought the ask in already. Then the placeholder is only removed, or the
      // ask would stand there twice.
      const isHere = sent.some(({ id }) => id === ask.id);
      const isShown = ask.workspaceId === workspaceId && !isHere;
      const next = sent.flatMap((one) => (one.id !== clientId ? [one] : isShown ? [ask] : []));
      const began = live[clientId];
      // Nobody could see it before it got through.
      const timeline =
        began && wasDelayed
          ? {
              sentAt: Date.now(),
              onlineAtAsk: askedIsOnline(people, ask.scope, ask.targets[0]?.ownerId, me?.userId ?? ''),
            }
          : began;
      // If the placeholder has gone from the list, the ask goes to the front: [b, c] becomes [ask,
      // b, c], while [b, local, c] becomes [b, ask, c].
      return {
        sent: isShown && !next.includes(ask) ? [ask, ...next] : next,
        live: { ...without(live, clientId), ...(timeline && { [ask.id]: timeline }) },
      };
    });
    readSent(ask.id);
  }

  function dropLocal(clientId: string): void {
    patch(({ sent, live }) => ({
      sent: sent.some(({ id }) => id === clientId) ? sent.filter(({ id }) => id !== clientId) : sent,
      live: without(live, clientId),
    }));
  }

  function setLocalStage(clientId: string, stage: NonNullable<TeammateAsk['outbox']>): void {
    patch(({ sent }) => ({
      sent: sent.map((ask) => (ask.id === clientId && ask.outbox !== stage ? { ...ask, outbox: stage } : ask)),
    }));
  }

  /** What a press looks like until it has got through. */
  function standIn({ clientId, workspaceId, input, view, createdAt }: NewPress): TeammateAsk {
    const { people, me } = store.get();
    // The person from the view replaces the listed one with the same user id, so nobody is in the
    // list twice.
    const known = view?.person
      ? [...people.filter(({ userId }) => userId !== view.person!.userId), view.person]
      : people;
    return optimisticAsk({
      ...input,
      clientId,
      workspaceId,
      text: input.text.trim(),
      people: known,
      me: me ?? { userId: '', displayName: '' },
      now: createdAt,
      connectionId: view?.connectionId,
    });
  }

  // Without an outbox the press is sent directly, once, and any failure counts as a refusal.
  async function firstOutcome(press: NewPress): Promise<AskOutcome> {
    const waiting = outbox();
    if (waiting) return waiting.add(press);
    try {
      return { kind: 'sent', ask: await send(press) };
    } catch (err) {
      return { kind: 'refused', err };
    }
  }

  /** Answers the service's ask, or what stands for it as long as it waits. Fails when the service refuses it at once. */
  async function ask(input: AskWords, view?: AskView): Promise<TeammateAsk> {
    const { workspaceId, people, me } = store.get();
    if (!workspaceId) throw new Error('[teammate-ask] no workspace');
    const { scope, toUserId, toUserIds, text, reason } = input;
    const press: NewPress = {
      clientId: newLocalId(),
      workspaceId,
      input: {
        scope,
        ...(toUserId && { toUserId }),
        ...(toUserIds?.length && { toUserIds }),
        text,
        ...(reason && { reason }),
      },
      ...(view && { view }),
      createdAt: Date.now(),
    };
    const { clientId } = press;
    const known = view?.person ? [view.person, ...people] : people;
    const timeline = {
      sentAt: press.createdAt,
      onlineAtAsk: askedIsOnline(known, scope, toUserId, me?.userId ?? ''),
    };
    const placeholder: TeammateAsk = { ...standIn(press), outbox: 'sending' };
    // The placeholder must be in the list before sending begins, because stages and the swap look
    // for it there.
    patch(({ sent, live }) => ({ sent: [placeholder, ...sent], live: { ...live, [clientId]: timeline } }));

    // This runs up to its first await before it returns, so `box` below is already the outbox that
    // took the press.
    const first = firstOutcome(press);
    // The screen may have gone by the time of its outcome.
    const sender = box;
    pending.set(clientId, first);
    const outcome = await first.finally(() => pending.delete(clientId));
    if (outcome.kind === 'refused') {
      dropLocal(clientId);
      // The composer has the words again.
      void sender?.outbox.cancel(clientId);
      throw outcome.err;
    }
    if (outcome.kind === 'sent') {
      // With an outbox the swap is the work of `onSent`. A second swap for the same ask adds
      // nothing to the list.
      if (!box) swapIn(clientId, outcome.ask, false);
      return outcome.ask;
    }
    // The press still waits. The list's copy is preferred, since its stage may have moved on from
    // "sending".
    return store.get().sent.find(({ id }) => id === clientId) ?? placeholder;
  }

  async function cancel(id: string): Promise<void> {
    if (isLocalId(id) && !sentAs.has(id)) {
      // Any fate but "unknown" settles it here. Otherwise the first outcome is awaited, as it may
      // bring the real id that has to be cancelled.
      const fate = await outbox()?.cancel(id);
      if (fate && fate !== 'unknown') return dropLocal(id);
      const outcome = await pending.get(id);
      if (outcome?.kind === 'sent') sentAs.set(id, outcome.ask.id);
    }
    const askId = sentAs.get(id) ?? id;
    // No real id turned up, so there is nothing to name to the service.
    if (isLocalId(askId)) return dropLocal(askId);
    // Awaited before the list is touched: if it fails, the ask stays as it was and the caller gets
    // the error.
    await host.cancel(askId);
    order.stamp(`s:${askId}`);
    patch(({ sent }) => ({ sent: sent.map((one) => (one.id === askId ? cancelled(one) : one)) }));
    readSent(askId);
  }

  return {
    ask,
    cancel,

    // Looks at `box` directly, so that asking never creates an outbox. `pending` also covers
    // presses that were sent without one.
    isOnItsWay: (clientId: string) => pending.has(clientId) || (box?.outbox.has(clientId) ?? false),

    /** Shows what still waits to be sent from the space that is shown, also from an earlier visit. */
    async restore(): Promise<void> {
      const waiting = (await outbox()?.load()) ?? [];
      patch(({ sent, workspaceId }) => {
        // Loading takes time, so each entry is checked again: it may have left the outbox
        // meanwhile, or be in the list already.
        const missing = waiting.filter(
          (entry) =>
            entry.workspaceId === workspaceId &&
            outbox()?.has(entry.clientId) &&
            !sent.some(({ id }) => id === entry.clientId),
        );
        const shown = missing.map((entry) => ({ ...standIn(entry), outbox: entry.stage }));
        return shown.length > 0 ? { sent: [...shown, ...sent] } : {};
      });
    },

    dispose(): void {
      box?.outbox.dispose();
      box = null;
    },
  };
}

/**
 * Only open targets change: with one "waiting" and one "sent", the first becomes "cancelled" and
 * the second stays "sent".
 */
function cancelled(ask: TeammateAsk): TeammateAsk {
  const isOpen = ({ status }: TeammateAsk['targets'][number]) => status === 'waiting' || status === 'arriving';
  return {
    ...ask,
    status: 'CANCELLED',
    targets: ask.targets.map((target) => (isOpen(target) ? { ...target, status: 'cancelled' } : target)),
  };
}

const log = createLogger('teammate');
