// The card that looks elsewhere for a request, at each step of a look.
import { type ReactNode, useMemo } from 'react';
import type { LookHit, LookOffer, LookView } from '#shared/teammate/records/elsewhere.ts';
import { type DockFrame, LookElsewhereCard } from '../../teammate/sources/card/look-elsewhere-card.tsx';
import type { SourcesHost } from '../../teammate/sources/hosts/sources-host.ts';
import { Shell } from '../../teammate/thread/docks/pieces/shell.tsx';
import { KitRow } from '../kit-row.tsx';

/**
 * `targetId` is the same text that `Frame` passes to `Shell` as `target`; keep the two alike.
 */
const PAYLOAD = {
  targetId: 'kit-target',
  askId: 'kit',
  requesterId: 'ben',
  workspaceId: 'ws-harbour',
  text: 'the signed lease',
  requesterName: 'Ben Okafor',
};

/**
 * Months count from zero in `Date.UTC`, so 4 is May and this is 3 May 2024 at 12:00 UTC. Noon
 * keeps the date the same in zones from twelve hours behind to eleven ahead.
 */
const MAY = Date.UTC(2024, 4, 3, 12);
/**
 * The order matters: `Looking` takes `HITS.slice(1)`, so it shows only the private hit, and
 * `Found` adds the sure one before it.
 */
const HITS: LookHit[] = [
  {
    ref: 'a',
    name: 'Lease Harbour Street 7, signed 2024.pdf',
    folder: 'Documents/Flat/Rent',
    size: 184_000,
    mtimeMs: MAY,
    kind: 'pdf',
    isSure: true,
  },
  {
    ref: 'b',
    name: 'Lease, old.docx',
    folder: 'Documents',
    size: 42_000,
    mtimeMs: MAY,
    kind: 'doc',
    isPrivate: true,
  },
];

const OFFER: LookOffer = {
  state: 'offer',
  suggestions: [
    { id: 'rent', kind: 'folder', name: 'Rent', parent: 'Flat', likely: 12 },
    { id: 'docs', kind: 'folder', name: 'Documents', hint: 'systemAsks' },
    { id: 'pick', kind: 'pick', name: '' },
    { id: 'all', kind: 'computer', name: '' },
  ],
};

/**
 * A step names just what differs. Without `offer` the host falls back to `OFFER`, and without
 * `view` it answers null. The time in `again` is fixed when the module loads: 2,000,000 ms later,
 * a little over 33 minutes.
 */
const STEPS: Record<string, { offer?: LookOffer; view?: LookView; isOver?: true }> = {
  'Where to look': { offer: OFFER },
  'Too often': { offer: { state: 'rate-limited', suggestions: [], again: Date.now() + 2_000_000 } },
  Looking: { view: { state: 'looking', hits: HITS.slice(1), files: 4200, ms: 1400 } },
  Found: { view: { state: 'done', hits: HITS, files: 12_340, ms: 23_210 } },
  'Not there': { view: { state: 'done', hits: [], files: 12_340, ms: 60_000 } },
  Afterwards: {
    view: { state: 'ended', hits: [], ended: 'sent', shareOffer: true, shareName: 'Documents' },
    isOver: true,
  },
};

export function SourcePieces(): ReactNode {
  return Object.entries(STEPS).map(([name, step]) => (
    <KitRow key={name} name={`Looking elsewhere: ${name}`}>
      <Step {...step} />
    </KitRow>
  ));
}

function Step({ offer, view, isOver }: (typeof STEPS)[string]): ReactNode {
  // The steps are module constants, so `offer` and `view` keep their identity and the card keeps
  // one host. Built anew on each render, the host would look like a different one to any effect
  // that depends on it.
  const host = useMemo((): SourcesHost => {
    // Serves `grant` and `view` alike, so a look stands at its step: granting or asking again
    // gives the same view and never moves on.
    const answer = async () => view ?? null;
    return {
      kind: 'desktop',
      picks: false,
      suggest: async () => offer ?? OFFER,
      grant: answer,
      view: answer,
      end: async () => null,
      // Always rejects with a `code` attached to the error, so sending from a card stops at the
      // request for confirmation.
      async send() {
        throw Object.assign(new Error(), { code: 'NEEDS_CONFIRM' });
      },
      async share() {},
      activity: async () => ({ looking: [] }),
    };
  }, [offer, view]);
  // The layout decides the props: `dock` comes with a `Frame`, `after` goes without. The spread
  // keeps each pair together.
  return (
    <LookElsewhereCard
      host={host}
      payload={PAYLOAD}
      team="Harbour Studio"
      onDone={() => {}}
      onNotHere={() => {}}
      {...(isOver ? { layout: 'after' } : { layout: 'dock', Frame })}
    />
  );
}

/**
 * Declared below `Step`, which is fine because `Step` reads it while rendering, after the module
 * has finished loading.
 */
const Frame: DockFrame = ({ labelId, foot, children }) => (
  <Shell isNew={false} leaving={false} labelId={labelId} target="kit-target" foot={foot}>
    {children}
  </Shell>
);
