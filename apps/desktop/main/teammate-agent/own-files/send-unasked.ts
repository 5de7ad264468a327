// Sends a file of the person's own to somebody who hasn't asked for it. For a few seconds, and as long as others go before it,
// it is only held: until then an undo is certain, and a program that ends has sent nothing.
import { once } from 'node:events';
import { setTimeout } from 'node:timers/promises';
import { errCode } from '#shared/crypto/err-code.ts';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import type { MineAnswers } from '#shared/shell/mine-verbs.ts';
import { isId } from '#shared/teammate/patterns.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OwnSend, OwnSendStatus, SendAddress } from '#shared/teammate/records/own-sends.ts';
import type { AgentCore, FileHere } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { persistently } from '../persistently.ts';
import { heldSends } from './held-sends.ts';
import { refuseLocked } from './locked-for.ts';

const HOLD_MS = 5000;
const READING_MS = 4000;
const LOOK_MS = 200;
/** So many files go at a time. */
const LANES = 3;

interface Under {
  /** Ends the hold. */
  undo: AbortController;
  /** Nothing of it has gone. */
  isHeld: boolean;
  isStopped: boolean;
  asks: ReceivedAsk[];
}

export function sendingVerbs(
  core: AgentCore,
): MineAnswers<'send' | 'undo' | 'stop' | 'unsent.list' | 'unsent.drop' | 'unsent.taken' | 'allowance'> {
  const { log, ended, device } = core;
  const sends = new Map<string, Under>();
  const held = heldSends(core);
  held.catch(() => {});
  const looking = new Set<Promise<unknown>>();
  const lanes = Array.from({ length: LANES }, () => Promise.resolve());
  let next = 0;

  /** What can't be noted as gone is shown as unsent after a restart. It neither stops the send nor those after it. */
  const noteGone = async (clientRequestId: string): Promise<void> => {
    try {
      await (await held).drop(clientRequestId);
    } catch (error) {
      log.warn('[mine] still noted as held', { code: errCode(error) });
    }
  };

  function line(): NonNullable<AgentCore['service']> {
    if (!core.service) throw new AgentError('OFFLINE', 503);
    return core.service;
  }

  const tell = (
    clientRequestId: string,
    stage: OwnSendStatus['stage'],
    { reason, missed = [] }: Pick<OwnSendStatus, 'reason' | 'missed'> = {},
  ): void =>
    core.tellHost({
      type: 'mine-send-status',
      status: { clientRequestId, stage, ...(reason && { reason }), ...(missed.length > 0 && { missed }) },
    });

  async function goOut(order: OwnSend, file: FileHere, sha256: Promise<string>, under: Under): Promise<void> {
    const { clientRequestId } = order;
    const back = under.undo.signal;
    try {
      await setTimeout(HOLD_MS, undefined, { signal: AbortSignal.any([ended, back]) });
      const lane = next++ % LANES;
      lanes[lane] = lanes[lane]!.then(() => (back.aborted ? undefined : goNow(order, file, sha256, under)));
      // It is held until its lane is free.
      await Promise.race([lanes[lane], once(back, 'abort')]);
    } catch {
      // Taken back, or the program ends.
    }
    if (!under.isHeld) return;
    if (!ended.aborted) await noteGone(clientRequestId);
    tell(clientRequestId, 'stopped');
  }

  async function goNow(order: OwnSend, file: FileHere, sha256: Promise<string>, under: Under): Promise<void> {
    const { ref, to, workspaceId, clientRequestId, batchId } = order;
    under.isHeld = false;
    let missed: string[] = [];
    try {
      tell(clientRequestId, 'sending');
      await persistently(() => refuseLocked(core, order, file), ended);
      const files = [{ ref, sha256: await sha256 }];
      const body = { workspaceId, to, deviceId: device.id, clientRequestId, ...(batchId && { batchId }) };
      const announce = () => line().ask('POST /teammate/gifts', {}, { body });
      const announced = await persistently(announce, ended);
      missed = announced.missed ?? [];
      // Made again, it passes over those who have the file.
      under.asks = announced.asks.filter(({ target }) => target.status !== 'SENT');
      if (under.isStopped) {
        void withdraw(under);
        throw new AgentError('STOPPED', 410);
      }
      const goes = under.asks.map((ask) =>
        core.sending.send({ ask, files, mode: 'item', decidedBy: device.id, isGift: true }),
      );
      const gone = Promise.allSettled(goes);
      // From now on it goes, whatever ends.
      await noteGone(clientRequestId);
      const outcomes = await gone;
      const failed = outcomes.find((one) => one.status === 'rejected');
      if ('team' in to) {
        const lost = under.asks.filter((_, at) => outcomes[at]!.status === 'rejected');
        missed = [...missed, ...lost.map(({ requester }) => requester.displayName)];
      }
      if (failed) throw failed.reason;
      tell(clientRequestId, 'sent', { missed });
    } catch (error) {
      if (ended.aborted) return;
      await noteGone(clientRequestId);
      if (under.isStopped) return tell(clientRequestId, 'stopped');
      log.warn('[mine] not sent', { code: errCode(error) });
      tell(clientRequestId, 'failed', { reason: reasonOf(error), missed });
    }
  }

  /** A file that has just been saved is looked into first. */
  async function readWhenChecked(ref: string): Promise<FileHere | null> {
    for (let left = READING_MS; ; left -= LOOK_MS) {
      const file = await core.ownFiles.read(ref);
      if (!file || file.isHarmless !== undefined || left <= 0) return file;
      await setTimeout(LOOK_MS, undefined, { signal: ended });
    }
  }

  /** Nothing more of it leaves from now on, also without a network. The service hears of it when it can. */
  async function withdraw({ asks }: Under): Promise<void> {
    for (const { target } of asks) core.sending.stop(target.id);
    const body = { deviceId: device.id, reason: 'gone' } as const;
    const tellOf = ({ target: { id: target } }: ReceivedAsk) =>
      persistently(() => line().ask('POST /teammate/targets/:target/failed', { target }, { body }), ended);
    for (const told of await Promise.allSettled(asks.map(tellOf))) {
      // Whoever has it already keeps it.
      if (told.status === 'fulfilled' || ended.aborted || Object(told.reason).status === 409) continue;
      log.warn('[mine] the service was not told of a stop', { code: errCode(told.reason) });
    }
  }

  async function take(order: OwnSend): Promise<void> {
    const { clientRequestId, confirmed } = order;
    line();
    const file = await readWhenChecked(order.ref);
    if (!file) throw new AgentError('FILE_GONE', 404);
    if (file.sizeBytes > TEAMMATE_LIMITS.maxStreamFileBytes) throw new AgentError('TOO_BIG', 413);
    // The window may have shown it before all of it was read.
    if (!file.isHarmless && !confirmed) throw new AgentError('NEEDS_CONFIRM', 409);
    // Without a line it is asked again before anything goes.
    await refuseLocked(core, order, file).catch((error) => {
      if (errCode(error) === 'LOCKED') throw error;
    });
    if (sends.has(clientRequestId)) return;
    const under: Under = { undo: new AbortController(), isHeld: true, isStopped: false, asks: [] };
    sends.set(clientRequestId, under);
    try {
      await (await held).note(order, file.name);
    } catch (error) {
      // Asked for again, it is to go.
      sends.delete(clientRequestId);
      throw error;
    }
    tell(clientRequestId, 'holding');
    // What goes is what was there at the press.
    const sha256 = file.sha256();
    sha256.catch(() => {});
    void goOut(order, file, sha256, under).finally(() => sends.delete(clientRequestId));
  }

  return {
    async send(given) {
      const taking = take(orderIn(given));
      looking.add(taking);
      await taking.finally(() => looking.delete(taking));
    },
    async undo(clientRequestId) {
      const under = sends.get(clientRequestId);
      if (!under?.isHeld) return false;
      under.undo.abort();
      return true;
    },
    async stop(clientRequestId) {
      const under = sends.get(clientRequestId);
      if (!under) return;
      under.isStopped = true;
      if (under.isHeld) under.undo.abort();
      else await withdraw(under);
    },
    'unsent.list': async () => (await held).left(),
    'unsent.drop': async (clientRequestId) => (await held).drop(clientRequestId),
    async 'unsent.taken'(since) {
      await Promise.allSettled(looking);
      return (await held).taken(Number(since));
    },
    async allowance(given) {
      const { to, workspaceId } = Object(given) as { to?: unknown; workspaceId?: unknown };
      const address = addressIn(to);
      if (!address || !isId(workspaceId)) throw new AgentError('BAD_SEND', 400);
      const query = { workspaceId, ...('userId' in address && { toUserId: address.userId }) };
      return (await line().ask('GET /teammate/gifts/room', {}, { query })).allowance;
    },
  };
}

function orderIn(given: unknown): OwnSend {
  const { ref, to, workspaceId, clientRequestId, confirmed, batchId } = Object(given) as Record<
    string,
    unknown
  >;
  const address = addressIn(to);
  if (typeof ref !== 'string' || !address || !isId(workspaceId) || !isId(clientRequestId))
    throw new AgentError('BAD_SEND', 400);
  return {
    ref,
    to: address,
    workspaceId,
    clientRequestId,
    confirmed: confirmed === true,
    ...(isId(batchId) && { batchId }),
  };
}

function addressIn(to: unknown): SendAddress | null {
  const { userId, team } = Object(to) as { userId?: unknown; team?: unknown };
  if (isId(userId)) return { userId };
  return isId(team) ? { team } : null;
}

/** As the screens word it. */
function reasonOf(error: unknown): string {
  const { code } = Object(error) as { code?: unknown };
  return typeof code === 'string' && Object.hasOwn(REASONS, code)
    ? REASONS[code]!
    : String(code ?? 'unreachable');
}

const REASONS: Readonly<Record<string, string>> = {
  NOT_A_TEAMMATE: 'not-a-teammate',
  NOT_ACCEPTING: 'not-accepting',
  NO_DEVICES: 'no-devices',
  RATE_LIMITED: 'rate-limited',
  LOCKED: 'locked',
};
