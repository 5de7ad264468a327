// Answers asks for this computer's files: offers what was found, sealed for the person's own devices, and has sent what the
// person, or a rule of theirs, has decided. The service only carries all this, and may lie: an order counts when a device
// that the person trusts has sealed it for this ask, and only once.
import { setTimeout } from 'node:timers/promises';
import { open, sealedBy, sealForDevicesFrom, sealFrom } from '#shared/crypto/envelope.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import { isId, isIsoTime, isRev } from '#shared/teammate/patterns.ts';
import {
  type AskDecision,
  isUndecided,
  type ReceivedAsk,
  type SealedWord,
} from '#shared/teammate/records/asks.ts';
import type { ChoiceAnswer, LookPlaintext, SendMode } from '#shared/teammate/records/offers.ts';
import { decide as judge, ruleForPath } from '#shared/teammate/rules/decide.ts';
import { choicePlaintext, cleanChoiceAnswer, parseChoice } from '#shared/teammate/sealed/choice.ts';
import { choiceV2Plaintext } from '#shared/teammate/sealed/choice-v2.ts';
import { lookPlaintext, parseLook } from '#shared/teammate/sealed/look.ts';
import { paddedOfferBytes } from '#shared/teammate/sealed/offer.ts';
import { splitPickRef } from '#shared/teammate/sealed/opening/pick-ref.ts';
import type { AgentCore, KeptFile, Part, StandingOrder } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { persistently } from '../persistently.ts';
import { ruledAsk } from '../rules/ask-journal.ts';
import { shownName } from '../search/walk-folder.ts';
import { ServiceRefusal } from '../service-line.ts';
import { offerOfAll } from './all-computers.ts';
import { asksLine } from './asks-line.ts';
import { candidateCalls } from './candidate-files.ts';
import { answerOf, chosenBy, unchanged, wholeSet } from './chosen-files.ts';
import { foundElsewhere } from './found-elsewhere.ts';
import { type Found, makeOffer } from './make-offer.ts';
import { type ChosenFiles, isOfAnother, type OfferedList, offeredLists, refsOf } from './offered-lists.ts';

type List = KeptFile<OfferedList>;

/** The longest wait that a timer can have. */
const LONGEST_WAIT_MS = 2 ** 31 - 1;
/** Between two looks at whether a folder is read. */
const READING_MS = 500;

export async function makeAnswering(core: AgentCore): Promise<Part<'answering'>> {
  const { service, device, person, log, ended } = core;
  const lists = await offeredLists(core);
  const { line, readAsk, readAll, tellFailure, ...asks } = asksLine(core);
  const timers = new Map<string, NodeJS.Timeout>();
  const queues = new Map<string, Promise<unknown>>();

  /** What concerns one ask happens one after another. */
  function inTurn<T>(askId: string, work: () => Promise<T>): Promise<T> {
    const turn = (queues.get(askId) ?? Promise.resolve()).then(work, work);
    const settled = turn.catch(() => {});
    queues.set(askId, settled);
    void settled.then(() => {
      if (queues.get(askId) === settled) queues.delete(askId);
    });
    return turn;
  }

  /** The service may have decided, and only its answer be lost: then the person is asked again. */
  const decideAs: typeof asks.decideAs = (ask, more) =>
    asks.decideAs(ask, more).catch((error) => {
      if (!(error instanceof ServiceRefusal)) attendTo(ask.id);
      throw error;
    });

  /** Whatever is new about an ask: a choice, a look, or that it was never answered here. */
  async function attend(ask: ReceivedAsk): Promise<void> {
    const { target } = ask;
    if (!isId(ask.id) || !isId(target.id)) return;
    const list = await lists.of(target.id, ask.id);
    // Whatever was chosen before, and comes only now, is too late.
    if (target.status === 'DECLINED' || target.status === 'SENT') return close(list);
    if (list.value.state === 'sending' && isUndecided(target) && !core.sending.isSending(target.id))
      await reopen(list);
    if (target.choice && !isObeyed(list, target.choice)) return obey(ask, list, target.choice);
    if (list.value.later) await keepTime(ask, list);
    else if (isLost(ask, list)) await tellFailure(ask, new AgentError('unreachable', 503));
    if (!isUndecided(target) || list.value.state !== 'open') return;
    const look = target.look && (await openLook(ask, list, target.look));
    const isOffered = target.offers.some(({ agentDeviceId }) => agentDeviceId === device.id);
    // Without more words, a look is no more than its time.
    const lookedAt = target.lookAgain?.at ?? null;
    const isNew = !list.value.offer || lookedAt !== list.value.lookedAt;
    list.value.lookedAt = lookedAt;
    if (look || isNew) await offer(ask, list, look?.words ?? '');
    else if (!isOffered) await post(ask, list);
  }

  /** Decided for this computer, which ended before it could begin. */
  function isLost({ target }: ReceivedAsk, { value }: List): boolean {
    const isMine = target.status === 'APPROVED' && target.chosenAgentDeviceId === device.id;
    return isMine && value.state === 'open' && !core.sending.isSending(target.id);
  }

  async function offer(ask: ReceivedAsk, list: List, words: string): Promise<void> {
    if (isOfAnother(ask, list.value)) return;
    if (core.settings.paused) {
      list.value.isFromPause = true;
      return list.keep();
    }
    const config = await persistently(() => line().ask('GET /teammate/config', {}), ended);
    const team = config.workspaces.find(({ workspaceId }) => workspaceId === ask.workspaceId);
    const rev = (list.value.offer?.rev ?? 0) + 1;
    const found = await makeOffer(core, { ask, words, rev, autoSendAllowed: team?.autoSendAllowed === true });
    // The search takes a while. What is left here is taken up again after the pause.
    if (core.settings.paused) return;
    await core.beforeOffer.run(found.offer, ask);
    if (found.best && !found.asker.self && isFromPause(ask, list)) found.offer.held ??= 'look';
    const standing = found.goes && !found.offer.held ? await standingOrder(ask, found) : null;
    // What was offered before can still be chosen.
    Object.assign(list.value, {
      askId: ask.id,
      requesterId: ask.requester.userId,
      offer: found.offer,
      // Never before the look that it answers: the service's clock may be ahead of this one.
      searchedAt: new Date(
        Math.max(Date.now(), Date.parse(ask.target.lookAgain?.at ?? '') + 1 || 0),
      ).toISOString(),
      files: { ...list.value.files, ...found.files },
      whole: found.whole,
      words,
    });
    await list.keep();
    if (found.best && !found.asker.self)
      await core.rules.journal.noteAsk(ask, found.asker, found.best, standing);
    await post(ask, list);
    log.info('[teammate-offer] offered', {
      ask: ask.id.slice(0, 8),
      rows: found.offer.candidates.length,
      ms: found.offer.tookMs,
    });
    if (!standing) return;
    // Without a line, all this may have taken long.
    if (core.settings.paused) return core.rules.journal.noteUnsent(ask.target.id);
    const files = found.goes!.files.map(({ ref }) => ({ ref, sha256: found.files[ref]!.sha256 }));
    const decided = await decideAs(ask, { auto: true }).catch(async (error) => {
      await core.rules.journal.noteUnsent(ask.target.id);
      throw error;
    });
    await carryOut(decided, list, { files, mode: 'item' }, null, standing);
  }

  /** The service's clock may be ahead of this one: what has been heard of in a pause is noted besides. */
  function isFromPause({ createdAt }: ReceivedAsk, { value }: List): boolean {
    return value.isFromPause === true || createdAt <= (core.settings.resumedAt ?? '');
  }

  /** Null when a rule would send it, but not today or not to this asker. */
  async function standingOrder(ask: ReceivedAsk, { offer, goes, asker }: Found): Promise<StandingOrder | null> {
    if (!(await isAskerKnown(ask))) {
      offer.held = 'first-contact';
      return null;
    }
    const files = goes!.files.map(({ file }) => file);
    const rule = await core.rules.take(goes!.by, files.length);
    return rule === null ? null : { rule, ask: asker, files };
  }

  /** Sealed for the devices that may decide at this moment. */
  async function post({ target: { id: target } }: ReceivedAsk, { value }: List): Promise<void> {
    const { offer, searchedAt } = value;
    if (!offer) return;
    const to = await persistently(() => core.devices.offerTo(), ended);
    const sealed = sealForDevicesFrom(device.boxSecretKey, to, paddedOfferBytes(offer));
    const body = { deviceId: device.id, sealed, rev: offer.rev ?? 0, searchedAt };
    await persistently(() => line().ask('POST /teammate/targets/:target/offer', { target }, { body }), ended);
  }

  let isComing = false;

  async function again(): Promise<void> {
    if (isComing || !service?.connected) return;
    isComing = true;
    // Several may change at once.
    await setTimeout(300, undefined, { signal: ended });
    isComing = false;
    for (const ask of (await readAll()).filter(({ target }) => isUndecided(target))) {
      const list = await lists.find(ask.target.id);
      if (!list) attendTo(ask.id);
      else if (list.value.state === 'open') await inTurn(ask.id, () => post(ask, list));
    }
  }

  /**
   * What lies in no folder any more for which they can ask is offered for their ask no longer; what was offered before is found
   * again once its folder is open again.
   */
  async function followFolders(): Promise<void> {
    if (!service?.connected) return;
    const all = await readAll();
    const asks = all.filter(({ target }) => isUndecided(target));
    const decided = all.filter(({ target }) => target.status === 'APPROVED');
    await Promise.all([...asks.map(followFoldersFor), ...decided.map(keepBackClosed)]);
  }

  /** What was to go later stays here as soon as its folder is closed, so that nobody reads that it goes. */
  async function keepBackClosed(ask: ReceivedAsk): Promise<void> {
    await inTurn(ask.id, async () => {
      const list = await lists.find(ask.target.id);
      if (list?.value.later && !isStillOpen(ask, list)) await keepBack(ask, list);
    });
  }

  async function followFoldersFor(ask: ReceivedAsk): Promise<void> {
    const list = await lists.find(ask.target.id);
    if (!list || !isOutdated(ask, list)) return;
    const isReading = () => core.folders.list().some(({ indexing }) => indexing);
    while (!list.value.offer?.candidates.length && isReading())
      await setTimeout(READING_MS, undefined, { signal: ended });
    await inTurn(ask.id, async () => {
      if (isOutdated(ask, list)) await offer(ask, list, list.value.words ?? '');
    });
  }

  function isOutdated(ask: ReceivedAsk, { value: { state, later, offer: made, files } }: List): boolean {
    if (state !== 'open' || later || !made) return false;
    const asker = ruledAsk(core, ask, false);
    const isClosed = (path: string | undefined) =>
      judge({ ...asker, rule: ruleForPath(core.folders.list(), path) }) === 'skip';
    return made.candidates.length > 0
      ? made.candidates.some(({ ref }) => isClosed(files[ref]?.path))
      : Object.values(files).some(({ path }) => !isClosed(path));
  }

  async function isAskerKnown({ requester, requesterDeviceId: from }: ReceivedAsk): Promise<boolean> {
    const to = await core.devices.sealTo(requester.userId, requester.devices, { pressed: false });
    // On another one than they ask from, it would be of no use to them.
    const isTold = requester.devices.some(({ id }) => id === from);
    return isTold ? to.some(({ id }) => id === from) : to.length > 0;
  }

  /** The key that must have sealed a word of one of the person's devices. */
  async function opened({ from, sealed }: SealedWord): Promise<Uint8Array | null> {
    const key = await core.devices.mayDecide(from);
    if (key && sealedBy(sealed, key)) return open(sealed, device.boxSecretKey);
    log.warn('[teammate-choose] not from a device that may decide', { device: String(from).slice(0, 8) });
    return null;
  }

  async function openLook(ask: ReceivedAsk, list: List, word: SealedWord): Promise<LookPlaintext | null> {
    const look = parseLook(await opened(word));
    const isFor = look?.askId === ask.id && look.targetId === ask.target.id && look.from === word.from;
    if (!isFor || look.seq <= list.value.look) return null;
    if (look.head) await core.devices.heardHead(look.head, look.from);
    list.value.look = look.seq;
    await list.keep();
    return look;
  }

  async function obey(ask: ReceivedAsk, list: List, word: SealedWord): Promise<void> {
    if (list.value.state !== 'open' || list.value.later) return;
    const choice = parseChoice(await opened(word), { askId: ask.id, targetId: ask.target.id });
    list.value.obeyed.push(word.sealed.nonce);
    await list.keep();
    // The person is asked again, at a device that counts.
    if (!choice || choice.from !== word.from) return tellFailure(ask, new AgentError('blocked', 403));
    try {
      const chosen = await chosenBy(core, ask, list.value, choice);
      await carryOut(ask, list, chosen, word.from);
    } catch (error) {
      await tellFailure(ask, error);
    }
  }

  /** Sent is only what was offered for this ask and is as it was. `pressedOn` is null when nobody presses now. */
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
      // The order is kept first: whatever ends now, it goes on.
      const sending = core.sending.send({
        ask,
        ...chosen,
        files,
        decidedBy: pressedOn,
        ...(standing && { standing }),
      });
      list.value.state = 'sending';
      delete list.value.later;
      await list.keep();
      void sending.then(
        () => close(list),
        () => (ended.aborted ? undefined : reopen(list, standing)),
      );
    } catch (error) {
      await tellFailure(ask, error);
      await reopen(list, standing);
    }
  }

  /** It never goes, by a rule that may be newer than the list. */
  function isLocked(ask: ReceivedAsk, { value: { files } }: List, ref: string): boolean {
    const file = Object.hasOwn(files, ref) ? files[ref] : undefined;
    if (!file) return false;
    const { path, kind, papers, sensitive } = file;
    const seen = { path, kind, papers, sensitive, name: shownName(path) };
    return core.rules.judge(seen, ruledAsk(core, ask, false)).does === 'lock';
  }

  /** The person decides anew after a failure. */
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

  /** What waits goes at its time; another time, or none, may have been set on another device. */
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
    const again = () => void inTurn(ask.id, async () => attend(await readAsk(ask.id))).catch(trouble);
    timers.set(target, globalThis.setTimeout(again, Math.min(wait + 50, LONGEST_WAIT_MS)).unref());
  }

  /** Judged again, for much may have changed since it was decided. */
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

  const trouble = (error: unknown): void => {
    if (ended.aborted || (error instanceof ServiceRefusal && error.status === 409)) return;
    log.warn('[teammate-offer] not answered', { code: errCode(error) });
  };

  const attendTo = (askId: unknown) => {
    if (isId(askId)) void inTurn(askId, async () => attend(await readAsk(askId))).catch(trouble);
  };

  /** After the line was cut, or the program was closed. */
  async function catchUp(): Promise<void> {
    const all = await readAll();
    const waiting = await lists.waiting();
    for (const { id, target } of all) {
      if (isUndecided(target) || target.status === 'APPROVED' || waiting.includes(target.id)) attendTo(id);
    }
  }

  /** The person presses at this computer. What another one of theirs has offered is sealed for that one. */
  async function decideHere(
    targetId: string,
    refs: readonly string[],
    { mode, rev = 0, answer }: { mode: SendMode; rev?: number; answer?: ChoiceAnswer | undefined },
  ): Promise<void> {
    const ask = await askOf(targetId);
    const binding = { askId: ask.id, targetId };
    const places = refs.map(splitPickRef);
    const [owner, ...others] = new Set(places.map(({ agentDeviceId = device.id }) => agentDeviceId));
    // One decision goes to one computer.
    if (others.length > 0) throw new AgentError('SEVERAL_COMPUTERS', 409);
    const other = owner && owner !== device.id ? owner : null;
    const own = places.map(({ ref }) => ref);
    if (other) {
      const key = await core.devices.mayDecide(other);
      if (!key) throw new AgentError('DEVICE_UNKNOWN', 409);
      const from = device.id;
      const plain =
        answer || (own.length === 1 && mode !== 'whole')
          ? choicePlaintext({ v: 1, ref: own[0]!, ...binding, from, ...(answer && { answer }) })
          : choiceV2Plaintext({
              refs: own.map((ref) => ({ ref, sha256: '' })),
              rev,
              ...(mode === 'whole' ? { mode: 'item', whole: true } : { mode }),
              ...binding,
              from,
            });
      const choice = sealFrom(device.boxSecretKey, key, plain);
      const body = { deviceId: from, decision: 'send', agentDeviceId: other, choice } as const;
      await line().ask('POST /teammate/targets/:target/decide', { target: targetId }, { body });
      return;
    }
    await inTurn(ask.id, async () => {
      const list = await lists.of(targetId, ask.id);
      if (list.value.state !== 'open') throw new AgentError('AlreadyDecided', 409);
      const sent = answer && answerOf(core, ask, list.value, answer, device.id);
      const chosen: ChosenFiles =
        mode === 'whole'
          ? wholeSet(list.value, rev)
          : { files: sent ? [] : own.map((ref) => ({ ref, sha256: '' })), mode };
      await carryOut(await decideAs(ask), list, { ...chosen, ...sent }, device.id);
    });
  }

  async function askOf(targetId: string): Promise<ReceivedAsk> {
    const list = await lists.find(targetId);
    if (list) return readAsk(list.value.askId);
    const query = { box: 'received', deviceId: device.id } as const;
    const { asks } = await line().ask('GET /teammate/asks', {}, { query });
    const ask = (asks as ReceivedAsk[]).find(({ target }) => target.id === targetId);
    if (!ask) throw new AgentError('NO_ASK', 404);
    return ask;
  }

  return {
    offer: (ask) => inTurn(ask.id, async () => offer(ask, await lists.of(ask.target.id, ask.id), '')),
    again: () => void again().catch(trouble),
    press: (targetId, ref) => decideHere(targetId, [ref], { mode: 'item' }),
    ...foundElsewhere(core, { lists, line, decideAs, inTurn, close, reopen }),
    start() {
      // Also of what was begun before this start.
      core.afterSend.add(async ({ ask }) => {
        const list = await lists.find(ask.target.id);
        if (list) await close(list);
      });
      core.folders.onChange(() => void followFolders().catch(trouble));
      service?.on((event) => {
        if (event.type === 'resync') void catchUp().then(followFolders).catch(trouble);
        else if (event.type === 'ask' || event.type === 'choice') attendTo(event.data.askId);
        else if (event.type === 'update' && ENDS.has(event.data.status)) attendTo(event.data.askId);
      });
    },
    async end() {
      for (const timer of timers.values()) clearTimeout(timer);
      await Promise.allSettled(queues.values());
    },

    calls: {
      ...candidateCalls(core),
      async openOffer(targetId, askId) {
        const own = (await lists.find(targetId))?.value.offer ?? null;
        if (!isId(askId)) return own;
        // Without a line, this computer's own list is all there is.
        const query = { box: 'received', deviceId: device.id } as const;
        const asked = await service
          ?.ask('GET /teammate/asks/:ask', { ask: askId }, { query })
          .catch(() => null);
        const ask = asked?.ask as ReceivedAsk | undefined;
        return ask?.target.id === targetId ? offerOfAll(core, ask, own).catch(() => own) : own;
      },
      async decide(targetId, decision: AskDecision, ref, sentAnswer) {
        if (!isId(targetId)) throw new AgentError('NO_ASK', 404);
        if (decision === 'send') {
          const answer = cleanChoiceAnswer(sentAnswer);
          if (typeof ref !== 'string' || answer === 'bad') throw new AgentError('BAD_CHOICE', 400);
          return decideHere(targetId, [ref], { mode: 'item', answer: answer ?? undefined });
        }
        const body = { deviceId: device.id, decision };
        await line().ask('POST /teammate/targets/:target/decide', { target: targetId }, { body });
        const list = await lists.find(targetId);
        if (list) await close(list);
      },
      async decideMany(targetId, refs, mode, rev) {
        const isChoice = Array.isArray(refs) && refs.every((ref) => typeof ref === 'string');
        if (!isId(targetId) || !isChoice || !isRev(rev) || !(refs.length > 0 || mode === 'whole'))
          throw new AgentError('BAD_CHOICE', 400);
        await decideHere(targetId, refs, { mode: mode === 'option' || mode === 'whole' ? mode : 'item', rev });
      },
      async schedule(targetId, at) {
        if (!isId(targetId) || !(at === null || isIsoTime(at))) throw new AgentError('BadTime', 400);
        const body = { deviceId: device.id, at };
        await line().ask('POST /teammate/targets/:target/schedule', { target: targetId }, { body });
      },
      async lookAgain(targetId, words) {
        const ask = await askOf(targetId);
        const more = typeof words === 'string' ? words : '';
        const look = { askId: ask.id, targetId, words: more, seq: Date.now(), from: device.id };
        // This computer is one of those that hear it.
        const plain = lookPlaintext(look);
        const sealed = sealForDevicesFrom(device.boxSecretKey, await core.devices.offerTo(), plain);
        const body = { deviceId: device.id, look: sealed };
        return line().ask('POST /teammate/targets/:target/look-again', { target: targetId }, { body });
      },
    },
  };
}

/** As the asked person hears of it. */
const ENDS = new Set<unknown>(['DECLINED', 'CANCELLED', 'EXPIRED', 'SENT'] satisfies string[]);

function isObeyed({ value }: List, { sealed }: SealedWord): boolean {
  return value.obeyed.includes(Object(sealed).nonce);
}
