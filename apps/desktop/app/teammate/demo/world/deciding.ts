// What the person answers to an ask, and when it goes.
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferOpenState } from '#shared/teammate/records/offers.ts';
import { mergeOffers, type OpenedList } from '#shared/teammate/sealed/opening/merge-offers.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { laterRefusal } from '../../model/stores/later-choices.ts';
import { COMPUTER_NAMES } from './cast.ts';
import { sendToMyself } from './own-delivery.ts';
import { mockRefusal } from './refusals.ts';
import type { World } from './world.ts';

/**
 * A time can be set or taken back in these states. "APPROVED" is among them so that a sending
 * already agreed to can still be put off before it goes.
 */
const MAY_WAIT = ['SEARCHED', 'OFFERED', 'APPROVED'];
const SENT_MS = 900;

export function deciding(world: World): Required<Pick<TeammateHost, 'openOffer' | 'decide' | 'schedule'>> {
  // The caller may hold a copy, so the world's own record is looked up by the target's id; changes
  // have to be made there.
  const liveOf = ({ target: { id } }: ReceivedAsk) => world.st.received.find(({ target }) => target.id === id);
  const tell = ({ id: askId, target }: ReceivedAsk): void =>
    world.emit({ type: 'update', askId, targetId: target.id, status: target.status });

  return {
    async openOffer({ target: { id } }): Promise<OfferOpenState> {
      // There is one list for each computer that found something. Each is copied, so merging or
      // showing them can't alter what the world keeps.
      const lists = (world.offers.get(id) ?? []).map((plain): OpenedList => {
        const agentDeviceId = plain.agentDeviceId ?? '';
        return { agentDeviceId, computer: COMPUTER_NAMES[agentDeviceId] ?? '', plain: structuredClone(plain) };
      });
      const [first, ...others] = lists;
      if (!first) return { state: 'none' };
      return { state: 'opened', offer: mergeOffers([first, ...others]), computers: lists.length };
    },

    async decide(given, decision, ref) {
      await world.wait(300);
      const ask = liveOf(given);
      if (!ask) throw mockRefusal('no such request', { status: 404 });
      const { target } = ask;
      // A target already decided answers "stale" instead of throwing, so a second press changes
      // nothing.
      if (!['PENDING', 'SEARCHED', 'OFFERED'].includes(target.status)) return 'stale';
      target.decidedAt = new Date(world.now()).toISOString();
      delete target.sendFailed;
      if (decision !== 'send') {
        target.status = 'DECLINED';
        closeOwn(ask);
        tell(ask);
        return 'done';
      }
      target.status = 'APPROVED';
      // The ref may have something in front of the row's own, so only its end is compared. The
      // list that holds the row tells which computer is to send; without a ref it stays null.
      const list = world.offers
        .get(target.id)
        ?.find(({ candidates }) => candidates.some((row) => ref?.endsWith(row.ref)));
      target.chosenAgentDeviceId = list?.agentDeviceId ?? null;
      // It waits for nothing but its time now.
      if (target.scheduled) target.scheduled.ready = true;
      tell(ask);
      // The decision is answered at once and the sending follows after 900 ms. If a time was set
      // meanwhile, or the status changed, this timer leaves the target alone.
      world.after(SENT_MS, () => {
        if (target.status !== 'APPROVED' || target.scheduled) return;
        target.status = 'SENT';
        tell(ask);
        void sendToMyself(world, ask, ref ? [ref] : []);
      });
      return 'done';
    },

    async schedule(given, releaseAt) {
      await world.wait(250);
      const ask = liveOf(given);
      if (!ask) throw mockRefusal('no such request', { status: 404 });
      const { target, expiresAt } = ask;
      if (!MAY_WAIT.includes(target.status)) throw mockRefusal('closed', { status: 409 });
      if (releaseAt === null) {
        // Taking the time back from an approved ask sends it now; from an undecided one it only
        // drops the time. This must be read before `scheduled` is deleted.
        if (target.status === 'APPROVED' && target.scheduled?.ready) target.status = 'SENT';
        delete target.scheduled;
      } else {
        const at = Date.parse(releaseAt);
        // The time is judged against the present and against the ask's own expiry; a reason to
        // refuse becomes the error's message.
        const refusal = laterRefusal(at, world.now(), Date.parse(expiresAt));
        if (refusal) throw mockRefusal(refusal, { status: 400 });
        // A time set before the decision isn't ready yet; approving the ask turns that on in
        // `decide`.
        target.scheduled = { at: new Date(at).toISOString(), ready: target.status === 'APPROVED' };
      }
      tell(ask);
    },
  };

  /** An ask to one's own computers is over on both sides. */
  function closeOwn({ id, scope }: ReceivedAsk): void {
    // Only an ask with the scope "self" has its other half among the sent ones, under the same id.
    const own = scope === 'self' ? world.st.sent.find((ask) => ask.id === id) : undefined;
    if (!own) return;
    own.status = 'DECLINED';
    for (const target of own.targets) target.status = 'declined';
  }
}
