// What was chosen goes now, or at its time. It is judged again in that moment, for much may have changed since it was decided.
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import { decide as judge, ruleForPath } from '#shared/teammate/rules/decide.ts';
import type { AgentCore, SendOrder, StandingOrder } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { persistently } from '../persistently.ts';
import { ruledAsk } from '../rules/ask-journal.ts';
import { shownName } from '../search/walk-folder.ts';
import type { AsksLine } from './asks-line.ts';
import { unchanged } from './chosen-files.ts';
import { type ChosenFiles, isOfAnother, type List, refsOf } from './offered-lists.ts';

/** The longest wait that a timer can have. */
const LONGEST_WAIT_MS = 2 ** 31 - 1;

export interface ChosenSending {
  /** Sent is only what was offered for this ask and is as it was. `pressedOn` is null when nobody presses now. */
  carryOut(
    ask: ReceivedAsk,
    list: List,
    chosen: ChosenFiles,
    pressedOn: string | null,
    standing?: StandingOrder,
  ): Promise<void>;
  /** The list is open again when it couldn't go. */
  begin(list: List, order: SendOrder): Promise<void>;
  /** What waits goes at its time; another time, or none, may have been set on another device. */
  keepTime(ask: ReceivedAsk, list: List): Promise<void>;
  /** What was to go later stays here as soon as its folder is closed, so that nobody reads that it goes. */
  keepBackClosed(ask: ReceivedAsk, list: List): Promise<void>;
  /** The person decides anew after a failure. */
  reopen(list: List, standing?: StandingOrder): Promise<void>;
  close(list: List): Promise<void>;
  /** Nothing goes at its time any more. */
  end(): void;
}

export interface ChosenSendingOptions extends Pick<AsksLine, 'line' | 'tellFailure'> {
  /** Its time has come, or may have. */
  attendTo(askId: string): void;
  /** What was offered isn't where it was: it may have moved. */
  offerAnew(askId: string): void;
}

export function chosenSending(
  core: AgentCore,
  { line, tellFailure, attendTo, offerAnew }: ChosenSendingOptions,
): ChosenSending {
  const { device, person, ended } = core;
  const timers = new Map<string, NodeJS.Timeout>();

  async function carryOut(
    ask: ReceivedAsk,
    list: List,
    chosen: ChosenFiles,
    pressedOn: string | null,
    standing?: StandingOrder,
  ): Promise<void> {
    // The person's other devices may have been shut out since it was offered to them.
    const isAway = ask.requester.userId === person.userId && core.settings.ownReach === 'off';
    const isShutOut = isAway && (pressedOn ?? list.value.later?.by) !== device.id;
    if (isShutOut || isOfAnother(ask, list.value) || refsOf(chosen).some((ref) => isLocked(ask, list, ref)))
      return tellFailure(ask, new AgentError('blocked', 403));
    const { scheduled } = ask.target;
    if (pressedOn && scheduled && Date.parse(scheduled.at) > Date.now()) {
      list.value.later = { at: scheduled.at, order: chosen, by: pressedOn };
      await list.keep();
      return keepTime(ask, list);
    }
    try {
      const files = await Promise.all(chosen.files.map((file) => unchanged(core, list.value, file)));
      await begin(list, { ask, ...chosen, files, decidedBy: pressedOn, ...(standing && { standing }) });
    } catch (error) {
      await tellFailure(ask, error);
      await reopen(list, standing);
      if (!standing && isGone(error)) offerAnew(ask.id);
    }
  }

  async function begin(list: List, order: SendOrder): Promise<void> {
    // The order is kept first: whatever ends now, it goes on. It may fail while the list is still being written.
    void core.sending.send(order).then(
      () => close(list),
      async (error) => {
        if (ended.aborted) return;
        await reopen(list, order.standing);
        if (!order.standing && isGone(error)) offerAnew(order.ask.id);
      },
    );
    list.value.state = 'sending';
    delete list.value.later;
    await list.keep();
  }

  /** It never goes, by a rule that may be newer than the list. */
  function isLocked(ask: ReceivedAsk, { value: { files } }: List, ref: string): boolean {
    const file = Object.hasOwn(files, ref) ? files[ref] : undefined;
    if (!file) return false;
    const { path, kind, papers, sensitive } = file;
    const seen = { path, kind, papers, sensitive, name: shownName(path) };
    return core.rules.judge(seen, ruledAsk(core, ask, false)).does === 'lock';
  }

  async function reopen(list: List, standing?: StandingOrder): Promise<void> {
    if (standing) await core.rules.journal.noteUnsent(list.value.offer!.targetId);
    list.value.state = 'open';
    delete list.value.later;
    await list.keep();
  }

  async function close(list: List): Promise<void> {
    if (list.value.state === 'over') return;
    list.value.state = 'over';
    delete list.value.later;
    await list.keep();
  }

  async function keepTime(ask: ReceivedAsk, list: List): Promise<void> {
    const { later } = list.value;
    const { scheduled, status, id: target } = ask.target;
    clearTimeout(timers.get(target));
    timers.delete(target);
    if (!later) return;
    if (status !== 'APPROVED') return reopen(list);
    const at = scheduled?.at ?? new Date().toISOString();
    if (at !== later.at) {
      later.at = at;
      await list.keep();
    }
    const wait = Date.parse(at) - Date.now();
    if (wait <= 0) return sendLater(ask, list);
    if (!scheduled?.ready) {
      const body = { deviceId: device.id, at, ready: true };
      await line().ask('POST /teammate/targets/:target/schedule', { target }, { body });
    }
    timers.set(target, setTimeout(() => attendTo(ask.id), Math.min(wait + 50, LONGEST_WAIT_MS)).unref());
  }

  async function sendLater(ask: ReceivedAsk, list: List): Promise<void> {
    const { order, by = device.id } = list.value.later!;
    // A phone that was lost meanwhile has decided nothing.
    const isDecided =
      by === device.id || (await persistently(() => core.devices.mayDecide(by), ended)) !== null;
    if (isStillOpen(ask, list) && isDecided) return carryOut(ask, list, order, null);
    await keepBack(ask, list);
  }

  /** Whoever asks may still ask for all that is to go later. */
  function isStillOpen(ask: ReceivedAsk, { value: { later, files } }: List): boolean {
    const self = ask.requester.userId === person.userId;
    const asker = { requesterId: ask.requester.userId, workspaceId: ask.workspaceId, self };
    return refsOf(later!.order).every((ref) => {
      const rule = ruleForPath(core.folders.list(), files[ref]?.path);
      return judge({ ...asker, rule, connectionId: ask.connection?.id ?? null }) !== 'skip';
    });
  }

  async function keepBack(ask: ReceivedAsk, list: List): Promise<void> {
    clearTimeout(timers.get(ask.target.id));
    await tellFailure(ask, new AgentError('blocked', 403));
    await reopen(list);
  }

  return {
    carryOut,
    begin,
    keepTime,
    async keepBackClosed(ask, list) {
      if (list.value.later && !isStillOpen(ask, list)) await keepBack(ask, list);
    },
    reopen,
    close,
    end() {
      for (const timer of timers.values()) clearTimeout(timer);
    },
  };
}

function isGone(error: unknown): boolean {
  return Object(error).code === 'gone';
}
