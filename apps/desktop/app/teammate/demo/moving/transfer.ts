// One file moves both ways at once: it comes to the person and goes from them, with pauses, a stall, and the moment in which it
// lands. It is looked at whenever the screens read what was asked.
import type { ReceivedAsk, TeammateAsk, TeammateTarget, Transfer } from '#shared/teammate/records/asks.ts';
import { BEN, MAC } from '../world/cast.ts';
import { WEEK_MS } from '../world/deliver.ts';
import { receivedAsk, sentAsk } from '../world/make-asks.ts';
import type { World } from '../world/world.ts';

const TOTAL = 84_000_000;
/**
 * The 69 million bytes left take about 12.5 seconds at RATE.
 */
const START = 15_000_000;
/** Bytes in a second. */
const RATE = 5_500_000;
const PARTS = 81;
const LANDS_AFTER_MS = 1500;
const MINUTE_MS = 60_000;
const VIDEO = { name: 'Harbour film, first cut.mov', type: 'video/quicktime' };
/** So often the file moves on in an open thread. */
const STEP_MS = 1000;

/**
 * Puts one ask at the head of each list and hooks `tick` and `control` into the world's state.
 * `tick` works out the bytes from the clock; the events sent by `step` carry no progress
 * themselves.
 */
export function movingFile(world: World, course: string): void {
  const { st } = world;
  const inAsk = sentAsk(world, 'the first cut of the harbour film', [BEN], { minutesAgo: 3 });
  const inT = inAsk.targets[0]!;
  Object.assign(inT, { status: 'arriving', delivered: true, transfer: transferOf('d-xfer-in') });
  const outR = receivedAsk(world, BEN, 'the harbour film with the new titles', {
    status: 'APPROVED',
    minutesAgo: 4,
    decidedMinutesAgo: 2,
    lists: [
      {
        agent: MAC,
        candidates: [
          world.candidate(
            { ref: 'xfer-film', name: 'Harbour film, new titles.mov', sizeBytes: TOTAL, score: 0.95, days: 1 },
            world.t0,
          ),
        ],
      },
    ],
  });
  outR.target.chosenAgentDeviceId = MAC;
  outR.target.transfer = transferOf('d-xfer-out');
  st.sent.unshift(inAsk);
  st.received.unshift(outR);
  const moving: Moving = { world, course, inAsk, inT, outR, t0x: world.t0, pausedAt: null, sealedAt: null };
  st.tick = () => tick(moving);
  st.control = (targetId, action) => control(moving, targetId, action);
  step(moving);

  function transferOf(deliveryId: string): Transfer {
    return {
      deliveryId,
      bytesDone: START,
      bytesTotal: TOTAL,
      partsDone: Math.floor((START / TOTAL) * PARTS),
      parts: PARTS,
      paused: false,
      lastPartAt: new Date(world.t0).toISOString(),
      permissions: { pause: true, resume: false, cancel: true },
    };
  }
}

/**
 * Shared by all the functions below. Both files run on the one clock `t0x`, which is why they
 * pause and resume together.
 */
interface Moving {
  world: World;
  course: string;
  inAsk: TeammateAsk;
  inT: TeammateTarget;
  outR: ReceivedAsk;
  /** When it began, with all pauses taken out. */
  t0x: number;
  pausedAt: number | null;
  /** When the coming file was whole. */
  sealedAt: number | null;
}

/** The screens read again when they hear of it. */
function step(moving: Moving): void {
  const { world, inAsk, inT, outR } = moving;
  // Ends the chain of events once both transfers are gone, whether landed or cancelled.
  if (!inT.transfer && !outR.target.transfer) return;
  world.after(STEP_MS, () => {
    if (inT.transfer) world.emit({ type: 'update', askId: inAsk.id, targetId: inT.id, status: 'arriving' });
    if (outR.target.transfer) tellOut(moving);
    step(moving);
  });
}

function tellOut({ world, outR: { id, target } }: Moving): void {
  world.emit({ type: 'update', askId: id, targetId: target.id, status: target.status });
}

function moveIt({ world, course, t0x }: Moving, view: Transfer | undefined): void {
  if (!view || view.paused) return;
  if (course === 'stalled') {
    // The last part is dated a minute before the start, so the file looks stuck from the first
    // reading.
    view.lastPartAt = new Date(t0x - MINUTE_MS).toISOString();
    view.bytesDone = START;
    return;
  }
  const elapsed = Math.max(0, world.now() - t0x);
  // Worked out anew from the start time rather than added up, so it does not matter how often it
  // is called. After 2000 ms: 15,000,000 + 11,000,000 = 26,000,000.
  const moved = Math.round(START + (elapsed * RATE) / 1000);
  // Unless the course is 'landing', the count stops one byte short, so the file never becomes
  // whole and `partsDone` stays at 80 of 81.
  const most = course === 'landing' ? TOTAL : TOTAL - 1;
  view.bytesDone = course === 'finishing' ? TOTAL : Math.min(most, moved);
  view.partsDone = Math.floor((view.bytesDone / TOTAL) * PARTS);
  view.lastPartAt = new Date(world.now()).toISOString();
}

function tick(moving: Moving): void {
  const { world, course, inT, outR } = moving;
  const [coming, going] = [inT.transfer, outR.target.transfer];
  moveIt(moving, coming);
  moveIt(moving, going);
  // Once all bytes have gone, nothing can be paused or cancelled any more.
  if (going?.bytesDone === TOTAL) going.permissions = { pause: false, resume: false, cancel: false };
  if (course !== 'landing' || coming?.bytesDone !== TOTAL) return;
  coming.partsDone = coming.parts;
  // Keeps the first moment at which the file was seen whole; a later tick must not push the
  // landing back. Whole at 13,000 ms, it lands on the first tick from 14,500 ms on.
  moving.sealedAt ??= world.now();
  if (world.now() >= moving.sealedAt + LANDS_AFTER_MS) land(moving);
}

function land({ world, inAsk, inT, outR, t0x }: Moving): void {
  // With the transfer gone, later ticks return early, so a file lands only once.
  delete inT.transfer;
  const expiresAt = new Date(world.now() + WEEK_MS).toISOString();
  Object.assign(inT, {
    status: 'sent',
    decidedAt: new Date(t0x).toISOString(),
    delivery: { id: 'd-xfer-in', sizeBytes: TOTAL, keys: {}, expiresAt, firstDownloadedAt: null },
  });
  inAsk.status = 'DONE';
  world.st.arrived = { deliveryId: 'd-xfer-in', ...VIDEO, sizeBytes: TOTAL };
  if (outR.target.transfer) {
    delete outR.target.transfer;
    outR.target.status = 'SENT';
  }
  world.emit({ type: 'update', askId: inAsk.id, targetId: inT.id, status: 'sent' });
}

async function control(moving: Moving, targetId: string, action: 'pause' | 'resume' | 'cancel'): Promise<void> {
  const { world, inT, outR } = moving;
  const { target } = outR;
  // Only the outgoing target is accepted, and only while it still has a transfer.
  if (target.id !== targetId || !target.transfer) throw Object.assign(new Error('nf'), { status: 404 });
  if (action === 'cancel') {
    delete target.transfer;
    delete inT.transfer;
    Object.assign(target, { status: 'OFFERED', chosenAgentDeviceId: null, decidedAt: null });
    return tellOut(moving);
  }
  const paused = action === 'pause';
  if (paused) {
    // Brings the bytes up to this moment first, because moveIt skips a paused view and would leave
    // them at the last reading.
    tick(moving);
    // A second pause keeps the first time; otherwise the stretch between the two would count as
    // movement.
    moving.pausedAt ??= world.now();
  } else if (moving.pausedAt !== null) {
    // Time that it stood still is no time in which it moved.
    moving.t0x += world.now() - moving.pausedAt;
    // Cleared so that a second resume does not shift the clock again.
    moving.pausedAt = null;
  }
  Object.assign(target.transfer, { paused, permissions: { pause: !paused, resume: paused, cancel: true } });
  if (inT.transfer) inT.transfer.paused = paused;
  tellOut(moving);
}
