/*
 * Shows the dock under a thread in each of its cases. A case gives an offer, a shape or a
 * different ask; the offer goes into a scripted host under the target's id, the thread reads it
 * back from its state, and the shape of the dock is worked out from it. A case that names its
 * shape skips that last step.
 */
import { type ReactNode, useState } from 'react';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { OfferAnswer, OfferOpenState } from '#shared/teammate/records/offers.ts';
import { Dock } from '../../teammate/thread/docks/dock.tsx';
import { candidate, opened, receivedAsk } from '../../teammate/thread/scripted/records.ts';
import { scriptedHost } from '../../teammate/thread/scripted/scripted-host.ts';
import { ScriptedThread } from '../../teammate/thread/scripted/scripted-thread.tsx';
import { type DockShape, dockShape } from '../../teammate/thread/view-model/dock.ts';
import { KitRow } from '../kit-row.tsx';

const ASK = receivedAsk('lease', 'the signed lease');
/**
 * Offers are filed under this id. `FAILED` copies the target and so keeps the id, which lets one
 * constant serve both asks.
 */
const TARGET = ASK.target.id;
/**
 * Needs an ask with at least one offer. `FAILED` names this computer as the one that couldn't
 * send.
 */
const COMPUTER = ASK.target.offers[0]!.agentDeviceId;
const FAILED: ReceivedAsk = {
  ...ASK,
  target: { ...ASK.target, sendFailed: { agentDeviceId: COMPUTER, reason: 'changed' } },
};

/**
 * The cases cut their files from this list by position. The first is the one chosen beforehand;
 * “Nothing fits” leaves it out with `slice(1)`. The second shows a check that fails: 2024 was
 * asked for, and March 2023 was found.
 */
const LEASES = [
  candidate('a', 'Lease 2024-03 signed.pdf', { preselect: true }),
  candidate('b', 'Lease 2023-03.pdf', {
    checks: [{ k: 'period', asked: { year: 2024 }, found: { month: 3, year: 2023 } }],
  }),
  candidate('c', 'Passport and lease.jpg', { kind: 'image', sensitive: ['id-number'] }),
];
/**
 * `span` marks the value within `context`, counted from 0 and without its end. “Harbour Studio,
 * EIN ” is 20 characters long and the value is 10, which gives 20 to 30. A change to the context
 * has to move the span too.
 */
const EIN: OfferAnswer = {
  aref: 'a1',
  fieldId: 'us.ein',
  value: '12-3456789',
  ref: 'a',
  sourceName: 'W-9 2024.pdf',
  docDate: '2024-02-03',
  label: 'EIN',
  context: 'Harbour Studio, EIN 12-3456789, 7 Harbour Street',
  span: [20, 30],
  agreeing: 3,
  evidence: ['label', 'check-digit'],
  computer: 'Ada’s computer',
  sensitive: true,
};
/**
 * Its id `a` is the `ref` of the answer above, which ties the number to its file.
 */
const W9 = candidate('a', 'W-9 2024.pdf');

/** Each with what it shows. */
const DOCKS: Record<string, { offer?: OfferOpenState; ask?: ReceivedAsk; shape?: DockShape }> = {
  'One file': { offer: opened(ASK, LEASES.slice(0, 1)) },
  'Several files, card by card': { offer: opened(ASK, LEASES) },
  'Several that fit alike': { offer: opened(ASK, LEASES, { decision: 'options' }) },
  'A set of several things': {
    offer: opened(
      ASK,
      [
        candidate('a', 'Lease 2024.pdf', { role: 'item', group: 'lease', preselect: true }),
        candidate('b', 'Floor plan.pdf', { role: 'item', group: 'plan', preselect: true }),
        candidate('c', 'Floor plan, old.pdf', { role: 'item', group: 'plan' }),
      ],
      { decision: 'set' },
    ),
  },
  'It couldn’t be sent': { offer: opened(ASK, LEASES.slice(0, 2), { decision: 'options' }), ask: FAILED },
  'A number': {
    offer: opened(ASK, [W9], { fieldAsk: { field: 'us.ein', party: 'Harbour Studio' }, answers: [EIN] }),
  },
  'Two numbers that differ': {
    offer: opened(ASK, [W9], {
      fieldAsk: { field: 'bank.account', fishing: 7, more: ['us.routing'] },
      answers: [
        { ...EIN, fieldId: 'bank.account', value: '4417 1234 5678', conflict: true, agreeing: 1 },
        { ...EIN, fieldId: 'bank.account', aref: 'a2', value: '4417 1234 9999', conflict: true, agreeing: 1 },
      ],
    }),
  },
  'A number that stays in its file': {
    offer: opened(ASK, [W9], { fieldAsk: { field: 'us.ssn', withheld: true } }),
  },
  'Nothing fits': { offer: opened(ASK, LEASES.slice(1), { decision: 'none' }) },
  'Picked by hand': { shape: 'answer-sheet' },
  'For another device': { offer: { state: 'other-device' } },
  'On its way': { shape: 'loading' },
};

export function DockPieces(): ReactNode {
  // A case without an ask of its own gets `ASK`. Only the one that couldn't be sent brings
  // another.
  return Object.entries(DOCKS).map(([name, { ask = ASK, offer, shape }]) => (
    <OneDock key={name} name={name} ask={ask} offer={offer} shape={shape} />
  ));
}

interface OneDockProps {
  name: string;
  ask: ReceivedAsk;
  offer?: OfferOpenState;
  /**
   * When given, it wins over what the offer would lead to. It is for cases that have no offer to
   * work it out from.
   */
  shape?: DockShape;
}

function OneDock({ name, ask, offer, shape: given }: OneDockProps): ReactNode {
  // The host is made once, from the first props. Without an offer its list is empty, and then only
  // a given shape can bring up a dock.
  const [host] = useState(() => scriptedHost({ received: [ask], offers: offer ? { [TARGET]: offer } : {} }));
  return (
    <KitRow name={name}>
      <ScriptedThread host={host}>
        {(env) => {
          // Undefined as long as the thread has no offer for this target.
          const slot = env.tm.state.offers[TARGET];
          // The flags are the same for all the cases, so the offer and the ask alone decide. A
          // `loading` that is worked out here is only the moment before the offer opens and draws
          // nothing, while the one given by “On its way” is the case itself and is drawn.
          const shape = given ?? (slot && dockShape(slot, { noAgent: false, canAnswerHere: true, ask }));
          // An offer is opened a moment after the thread is there.
          if (!shape || (shape === 'loading' && !given)) return null;
          return <Dock shape={shape} r={ask} env={env} isNew={false} keyBlocked={false} onFold={() => {}} />;
        }}
      </ScriptedThread>
    </KitRow>
  );
}
