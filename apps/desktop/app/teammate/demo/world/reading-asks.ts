// What was asked in the demo, as the screens read it. They get copies: the world goes on behind them.
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { BEN, FIRM, MAC } from './cast.ts';
import { firstStory } from './first-story.ts';
import { giftReady } from './gifts.ts';
import { addTwoWayAsk } from './make-asks.ts';
import { mockRefusal } from './refusals.ts';
import { hasPast } from './settings.ts';
import type { World } from './world.ts';

type Reading = Required<
  Pick<TeammateHost, 'askById' | 'sent' | 'received' | 'cancel' | 'cancelRequest' | 'sentHere'>
>;

interface ReadingOptions {
  /** Hidden people's ids. */
  personBlocked: ReadonlySet<string>;
}

/** So long after the first look, Ben asks, too. */
const TWO_WAY_MS = 12_000;
const PROBLEM_MS = 400;

export function readingAsks(world: World, { personBlocked }: ReadingOptions): Reading {
  const { st, settings } = world;
  // Holds the promise, not its outcome, so that reads which start together share one beginning and
  // the story isn't put into the world twice.
  let story: Promise<void> | null = null;
  const ready = (): Promise<void> => (story ??= begin());

  // Runs at the first read, not when the host is made, so Ben's twelve seconds count from there.
  // The past is laid down first, then the gifts, then the moving file, and a read that awaits
  // ready() sees all that its settings call for.
  async function begin(): Promise<void> {
    if (hasPast(settings)) {
      const { sampleLibrary } = await import('../library/sample-library.ts');
      firstStory(world, sampleLibrary(world.t0));
      world.after(TWO_WAY_MS, () => addTwoWayAsk(world, BEN));
    }
    await giftReady(world);
    if (settings.xfer) {
      const { movingFile } = await import('../moving/transfer.ts');
      movingFile(world, settings.xfer);
    }
  }

  // Worked out at each read, because cancel puts a new array in st.received and the set of hidden
  // people can change between two reads.
  const liveReceived = () => st.received.filter(({ requester }) => !personBlocked.has(requester.userId));

  return {
    async askById(askId, box) {
      await ready();
      st.tick?.();
      // Hiding people touches only what they ask: an ask that was sent to one of them is still
      // found here.
      const asks = box === 'sent' ? st.sent : liveReceived();
      return structuredClone(asks.find(({ id }) => id === askId) ?? null);
    },
    async sent(workspaceId) {
      await ready();
      // What went over a connection shows in whichever workspace is open, the rest only in its
      // own.
      return structuredClone(
        st.sent.filter((ask) => ask.via === 'connection' || ask.workspaceId === workspaceId),
      );
    },
    async received(workspaceId) {
      await ready();
      st.tick?.();
      const { problem } = st;
      if (problem) {
        // Cleared before the event is planned, so a second read within those 400 ms doesn't tell
        // the same problem again. The constant above keeps its fields for the callback.
        st.problem = null;
        world.after(PROBLEM_MS, () => world.emit({ type: 'receive-problem', ...problem }));
      }
      // An ask over a connection goes from the list once that connection is revoked. One that
      // names no connection is judged by FIRM.
      const isListed = ({ via, connection, workspaceId: at }: (typeof st.received)[number]): boolean =>
        via === 'connection' ? !world.revoked.has(connection?.id ?? FIRM) : at === workspaceId;
      return structuredClone(liveReceived().filter(isListed));
    },
    async cancel(askId) {
      await world.wait(150);
      const ask = st.sent.find(({ id }) => id === askId);
      if (!ask) throw mockRefusal('no such request', { status: 404 });
      // Checked after the wait, so an ask that was answered in those 150 ms is refused with 409
      // and not overwritten.
      if (ask.status !== 'OPEN') throw mockRefusal('closed', { status: 409 });
      ask.status = 'CANCELLED';
      for (const target of ask.targets) {
        // Targets that have already come to an end keep their status; only those still waiting or
        // arriving are cancelled, and lose their transfer.
        if (target.status !== 'waiting' && target.status !== 'arriving') continue;
        target.status = 'cancelled';
        delete target.transfer;
      }
      // One's own computers stop looking for it.
      st.received = st.received.filter(({ id }) => id !== askId);
      world.emit({ type: 'update', askId, status: 'cancelled' });
    },
    cancelRequest: async () => null,
    async sentHere() {
      await ready();
      // Returning an empty list drops a target. Only what was approved or sent, has a time of
      // decision and has a row from the Mac gets through, and of the Mac's rows only the first is
      // told.
      return liveReceived().flatMap(({ target: { id, status, decidedAt } }) => {
        const row = world.offers.get(id)?.find(({ agentDeviceId }) => agentDeviceId === MAC)?.candidates[0];
        if ((status !== 'SENT' && status !== 'APPROVED') || !row || !decidedAt) return [];
        const { ref, name, sizeBytes = 0, modifiedAt } = row;
        return [
          {
            targetId: id,
            names: [name],
            ref,
            at: decidedAt,
            bytes: sizeBytes,
            ...(modifiedAt && { modifiedAt }),
          },
        ];
      });
    },
  };
}
