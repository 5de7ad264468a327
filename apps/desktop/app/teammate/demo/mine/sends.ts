// The person of the demo sends their files unasked: each one is checked, held for a moment in which it can be taken back, and then
// on its way to nobody.
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import type { OwnSendStatus } from '#shared/teammate/records/own-sends.ts';
import { mockRefusal } from '../world/refusals.ts';
import type { World } from '../world/world.ts';
import type { Room } from './room.ts';

const CHECK_MS = 300;
const HOLD_MS = 5000;
const STEP_MS = 300;
const STEPS = 4;

/**
 * An undo or stop sets the stage, which goOut reads after the hold. Once the file is moving, it is
 * `net` that ends the loop.
 */
interface DemoSend {
  id: string;
  stage: 'holding' | 'sending' | 'stopped';
  /** What the moving file is told. */
  net: 'cancel'[];
}

type Sending = Required<Pick<MineHost, 'send' | 'undo' | 'stop' | 'allowance'>>;

export function ownSends(
  world: World,
  { rowOf, room }: { rowOf(ref: string): Promise<FindRow | null>; room: Room },
): Sending {
  // A send that went through is removed, while a stopped one stays, so that a repeated request
  // with its id does nothing.
  const sends = new Map<string, DemoSend>();
  /** Those that are still being checked. */
  const checking = new Map<string, { undone: boolean }>();
  const tell = (clientRequestId: string, stage: OwnSendStatus['stage']): void =>
    world.emit({ type: 'mine-send-status', status: { clientRequestId, stage } });

  async function goOut(send: DemoSend): Promise<void> {
    await world.wait(HOLD_MS);
    // An undo or a stop may have come during the wait. It has already told the screen, so this
    // just ends.
    if (send.stage !== 'holding') return;
    send.stage = 'sending';
    tell(send.id, 'sending');
    for (let step = 0; step < STEPS; step++) {
      await world.wait(STEP_MS);
      // A cancel is noticed at the end of a step, so at most 300 ms later. Returning here skips
      // the 'sent' that would otherwise follow.
      if (send.net.shift() === 'cancel') return;
    }
    sends.delete(send.id);
    tell(send.id, 'sent');
  }

  function halt(send: DemoSend): void {
    // The old stage has to be read before it is overwritten. While a send is only held, the stage
    // alone is enough to end it.
    if (send.stage === 'sending') send.net.push('cancel');
    send.stage = 'stopped';
    tell(send.id, 'stopped');
  }

  return {
    async send({ ref, to, clientRequestId: id, confirmed }) {
      if (sends.has(id) || checking.has(id)) return;
      const check = { undone: false };
      // Entered before the first wait, so that an undo finds the send during the check and a
      // second call with the same id is ignored.
      checking.set(id, check);
      await world.wait(CHECK_MS);
      const row = await rowOf(ref);
      checking.delete(id);
      // No error here: the undo has already told 'stopped', and no room has been used.
      if (check.undone) return;
      if (!row) throw mockRefusal('no such file', { status: 404, code: 'FILE_GONE' });
      // Nothing is kept of a refused send, so the same id can be sent again with `confirmed`.
      if (row.sensitive?.length && !confirmed) {
        throw mockRefusal('it is private', { status: 409, code: 'NEEDS_CONFIRM' });
      }
      if (room.of(to).files === 0) throw mockRefusal('no room', { status: 429, code: 'over-limit' });
      // Noted only after every refusal is past, so a refused send takes up no room.
      room.note(to);
      const send: DemoSend = { id, stage: 'holding', net: [] };
      sends.set(id, send);
      tell(id, 'holding');
      // Not awaited: the call returns once the file is held, and the rest is told through events.
      // Undisturbed, 'sent' follows after 5000 + 4 × 300 = 6200 ms.
      void goOut(send);
    },
    async undo(id) {
      const check = checking.get(id);
      if (check) {
        // A second undo during the check still returns true but tells nothing again.
        if (!check.undone) tell(id, 'stopped');
        check.undone = true;
        return true;
      }
      const send = sends.get(id);
      // False for an id that is unknown, already moving, sent or stopped. Once a file is moving,
      // only stop ends it.
      if (send?.stage !== 'holding') return false;
      halt(send);
      return true;
    },
    async stop(id) {
      const send = sends.get(id);
      if (send && send.stage !== 'stopped') halt(send);
    },
    allowance: async ({ to }) => room.of(to),
  };
}
