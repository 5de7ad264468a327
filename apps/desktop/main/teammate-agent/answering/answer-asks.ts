// Answers asks for this computer's files: offers what was found, sealed for the person's own devices, and has sent what the
// person, or a rule of theirs, has decided. The service only carries all this, and may lie: an order counts when a device
// that the person trusts has sealed it for this ask, and only once.
import { setTimeout } from 'node:timers/promises';
import { sealForDevicesFrom } from '#shared/crypto/envelope.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import { isId, isIsoTime, isRev } from '#shared/teammate/patterns.ts';
import {
  type AskDecision,
  isUndecided,
  type ReceivedAsk,
  type SealedWord,
} from '#shared/teammate/records/asks.ts';
import { cleanChoiceAnswer, parseChoice } from '#shared/teammate/sealed/choice.ts';
import { lookPlaintext } from '#shared/teammate/sealed/look.ts';
import type { AgentCore, Part } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { ServiceRefusal } from '../service-line.ts';
import { offerOfAll } from './all-computers.ts';
import { asksLine } from './asks-line.ts';
import { candidateCalls } from './candidate-files.ts';
import { chosenBy } from './chosen-files.ts';
import { chosenSending } from './chosen-sending.ts';
import { decidedHere } from './decided-here.ts';
import { followedFolders } from './followed-folders.ts';
import { foundElsewhere } from './found-elsewhere.ts';
import { turnsOfAsks } from './in-turn.ts';
import { type List, offeredLists } from './offered-lists.ts';
import { offering } from './offering.ts';
import { opened, openLook } from './own-words.ts';

/**
 * Builds this part around one kept list for each target. Events of the service lead to attendTo,
 * which reads the ask afresh and lets attend take the step that fits; a window's choice comes in
 * through the calls and goes to decideHere. Nothing listens before start runs, and end stops the
 * chosen sendings before it waits for the open turns.
 */
export async function makeAnswering(core: AgentCore): Promise<Part<'answering'>> {
  const { service, device, log, ended } = core;
  const lists = await offeredLists(core);
  const { line, readAsk, readAll, tellFailure, ...asks } = asksLine(core);
  const turns = turnsOfAsks();
  const { inTurn } = turns;
  // attendTo and offerAnew, like decideAs and askOf below, are hoisted function declarations, so
  // they can be handed over before their text. As const arrows they would throw here.
  const chosen = chosenSending(core, { line, tellFailure, attendTo, offerAnew });
  const { carryOut, begin, reopen, close } = chosen;
  const { offer, post, isOutdated } = offering(core, { line, decideAs, carryOut });
  const followFolders = followedFolders(core, { ...chosen, lists, readAll, inTurn, offer, isOutdated });
  const decideHere = decidedHere(core, { lists, line, askOf, decideAs, inTurn, carryOut });

  /** The service may have decided, and only its answer be lost: then the person is asked again. */
  function decideAs(...decision: Parameters<typeof asks.decideAs>): Promise<ReceivedAsk> {
    // A ServiceRefusal is the service's own no, so nothing is in doubt. After any other error the
    // ask is read afresh, and the error still goes on to the caller, which must not act as if the
    // decision stood.
    return asks.decideAs(...decision).catch((error) => {
      if (!(error instanceof ServiceRefusal)) attendTo(decision[0].id);
      throw error;
    });
  }

  /** Whatever is new about an ask: a choice, a look, or that it was never answered here. */
  async function attend(ask: ReceivedAsk): Promise<void> {
    const { target } = ask;
    // Both ids come from the service and lead to a kept list, so a malformed one is dropped before
    // any list is looked up.
    if (!isId(ask.id) || !isId(target.id)) return;
    const list = await lists.of(target.id, ask.id);
    // Whatever was chosen before, and comes only now, is too late.
    if (target.status === 'DECLINED' || target.status === 'SENT') return close(list);
    // The kept state says that files are going, yet the target is undecided and nothing is being
    // sent. This comes before the other steps because obey and offer need the state "open".
    if (list.value.state === 'sending' && isUndecided(target) && !core.sending.isSending(target.id))
      await reopen(list);
    // A choice goes before any new offer. Once obeyed, its nonce is on the list, so the next pass
    // over the same ask gets beyond this line.
    if (target.choice && !isObeyed(list, target.choice)) return obey(ask, list, target.choice);
    // The order matters: a list with `later` set can also be approved, open and not being sent,
    // which isLost alone would report as a failure.
    if (list.value.later) await chosen.keepTime(ask, list);
    else if (isLost(ask, list)) await tellFailure(ask, new AgentError('unreachable', 503));
    if (!isUndecided(target) || list.value.state !== 'open') return;
    const look = target.look && (await openLook(core, ask, list, target.look));
    const isOffered = target.offers.some(({ agentDeviceId }) => agentDeviceId === device.id);
    // Without more words, a look is no more than its time.
    const lookedAt = target.lookAgain?.at ?? null;
    // Compared with the kept value, so that one look leads to one offer. With null kept and a look
    // at T1, the two differ and a new offer is made; when the same ask is read again, T1 equals T1
    // and nothing is repeated.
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

  let isComing = false;

  // Posts the open lists of undecided asks again. Calls during the 300 ms wait fall into the one
  // that waits, so three quick changes lead to one reading. If the agent ends meanwhile, the wait
  // rejects and trouble keeps quiet about it.
  async function again(): Promise<void> {
    if (isComing || !service?.connected) return;
    isComing = true;
    // Several may change at once.
    await setTimeout(300, undefined, { signal: ended });
    // Lowered before the reading, so that a change during it starts another round instead of being
    // lost.
    isComing = false;
    for (const ask of (await readAll()).filter(({ target }) => isUndecided(target))) {
      const list = await lists.find(ask.target.id);
      if (!list) attendTo(ask.id);
      else if (list.value.state === 'open') await inTurn(ask.id, () => post(ask, list));
    }
  }

  async function obey(ask: ReceivedAsk, list: List, word: SealedWord): Promise<void> {
    if (list.value.state !== 'open' || list.value.later) return;
    // The ids tie the choice to this ask and this target. The sender named inside must also match
    // the one named beside the seal, or the choice is told as "blocked".
    const choice = parseChoice(await opened(core, word), { askId: ask.id, targetId: ask.target.id });
    // Noted and kept before anything is sent, so that the same word, delivered twice or read after
    // a restart, isn't carried out again. This holds for a word that is then turned down, too.
    list.value.obeyed.push(word.sealed.nonce);
    await list.keep();
    // The person is asked again, at a device that counts.
    if (!choice || choice.from !== word.from) return tellFailure(ask, new AgentError('blocked', 403));
    try {
      await carryOut(ask, list, await chosenBy(core, ask, list.value, choice), word.from);
    } catch (error) {
      // The error ends here. A code such as "gone" is told as it is, while one that tellFailure
      // doesn't know becomes "unreachable".
      await tellFailure(ask, error);
    }
  }

  // Returns at once, and failures go to trouble. The ask is read inside its turn, not before, so
  // that attend sees it as it is by then.
  function attendTo(askId: unknown): void {
    if (isId(askId)) void inTurn(askId, async () => attend(await readAsk(askId))).catch(trouble);
  }

  function offerAnew(askId: string): void {
    const look = async (): Promise<void> => {
      const ask = await readAsk(askId);
      const list = await lists.find(ask.target.id);
      // Checked inside the turn, since the ask may have been decided or given a later time after
      // offerAnew was called.
      const isOpen = isUndecided(ask.target) && list?.value.state === 'open' && !list.value.later;
      if (isOpen) await offer(ask, list, list.value.words ?? '');
    };
    void inTurn(askId, look).catch(trouble);
  }

  // A 409 says that the ask's state conflicts with the request, which can happen when another
  // device was quicker, so it isn't logged.
  function trouble(error: unknown): void {
    if (ended.aborted || (error instanceof ServiceRefusal && error.status === 409)) return;
    log.warn('[teammate-offer] not answered', { code: errCode(error) });
  }

  /** After the line was cut, or the program was closed. */
  async function catchUp(): Promise<void> {
    const all = await readAll();
    const waiting = await lists.waiting();
    for (const { id, target } of all) {
      // Waiting targets are taken whatever their status, so that attend can close a list whose
      // target was declined or sent in the meantime.
      if (isUndecided(target) || target.status === 'APPROVED' || waiting.includes(target.id)) attendTo(id);
    }
  }

  // A kept list knows its ask's id. Without one, all received asks are searched for the target, in
  // a single try that fails at once.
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
    ...foundElsewhere(core, { lists, line, decideAs, inTurn, begin }),
    start() {
      // Also of what was begun before this start.
      core.afterSend.add(async ({ ask }) => {
        const list = await lists.find(ask.target.id);
        if (list) await close(list);
      });
      core.folders.onChange(() => void followFolders().catch(trouble));
      service?.on((event) => {
        // followFolders starts once the asks have been handed to attendTo, not once they are
        // answered.
        if (event.type === 'resync') void catchUp().then(followFolders).catch(trouble);
        else if (event.type === 'ask' || event.type === 'choice') attendTo(event.data.askId);
        else if (event.type === 'update' && ENDS.has(event.data.status)) attendTo(event.data.askId);
      });
    },
    async end() {
      chosen.end();
      await turns.ended();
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
        // An ask with another target is not used. A failed request or a failed merge also falls
        // back to this computer's own list.
        return ask?.target.id === targetId ? offerOfAll(core, ask, own).catch(() => own) : own;
      },
      async decide(targetId, decision: AskDecision, ref, sentAnswer) {
        if (!isId(targetId)) throw new AgentError('NO_ASK', 404);
        if (decision === 'send') {
          const answer = cleanChoiceAnswer(sentAnswer);
          if (typeof ref !== 'string' || answer === 'bad') throw new AgentError('BAD_CHOICE', 400);
          return decideHere(targetId, [ref], { mode: 'item', answer: answer ?? undefined });
        }
        // The service hears of it first. If the request fails, the list is left as it was and the
        // window gets the error.
        const body = { deviceId: device.id, decision };
        await line().ask('POST /teammate/targets/:target/decide', { target: targetId }, { body });
        const list = await lists.find(targetId);
        if (list) await close(list);
      },
      async decideMany(targetId, refs, mode, rev) {
        const isChoice = Array.isArray(refs) && refs.every((ref) => typeof ref === 'string');
        // Empty refs pass only with "whole": [] with "item" is a BAD_CHOICE, while [] with "whole"
        // goes on.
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
        // The ask's id comes from askOf, not from the window, and is sealed in with the target.
        // Words that aren't a string count as none, and the look is still sent.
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
  // Object() lets a missing `sealed` yield undefined here instead of throwing.
  return value.obeyed.includes(Object(sealed).nonce);
}
