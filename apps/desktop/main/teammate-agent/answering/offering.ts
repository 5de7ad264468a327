// Offers what was found for an ask, sealed for the person's own devices, and has sent what a rule of theirs lets go.
import { sealForDevicesFrom } from '#shared/crypto/envelope.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import { decide as judge, ruleForPath } from '#shared/teammate/rules/decide.ts';
import { paddedOfferBytes } from '#shared/teammate/sealed/offer.ts';
import type { AgentCore, StandingOrder } from '../agent-core.ts';
import { persistently } from '../persistently.ts';
import { ruledAsk } from '../rules/ask-journal.ts';
import type { AsksLine } from './asks-line.ts';
import type { ChosenSending } from './chosen-sending.ts';
import { type Found, makeOffer } from './make-offer.ts';
import { isOfAnother, type List } from './offered-lists.ts';

export interface Offering {
  /** `words`: what the person has added. */
  offer(ask: ReceivedAsk, list: List, words: string): Promise<void>;
  /** Sealed for the devices that may decide at this moment. */
  post(ask: ReceivedAsk, list: List): Promise<void>;
  /** Other folders are open to the asker than when it was offered. */
  isOutdated(ask: ReceivedAsk, list: List): boolean;
}

export interface OfferingOptions extends Pick<AsksLine, 'line' | 'decideAs'>, Pick<ChosenSending, 'carryOut'> {}

export function offering(core: AgentCore, { line, decideAs, carryOut }: OfferingOptions): Offering {
  const { device, log, ended } = core;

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

  async function post({ target: { id: target } }: ReceivedAsk, { value }: List): Promise<void> {
    const { offer, searchedAt } = value;
    if (!offer) return;
    const to = await persistently(() => core.devices.offerTo(), ended);
    const sealed = sealForDevicesFrom(device.boxSecretKey, to, paddedOfferBytes(offer));
    const body = { deviceId: device.id, sealed, rev: offer.rev ?? 0, searchedAt };
    await persistently(() => line().ask('POST /teammate/targets/:target/offer', { target }, { body }), ended);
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

  return { offer, post, isOutdated };
}
