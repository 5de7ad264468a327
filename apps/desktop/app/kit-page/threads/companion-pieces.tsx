// The teammate's quiet marks, and files that come into a thread. A press plays one again.
import { type ReactNode, useState } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { rememberAsks } from '../../teammate/companion/arrivals/arrival-index.ts';
import { publishArrival } from '../../teammate/companion/arrivals/bus.ts';
import { ThreadArrival } from '../../teammate/companion/arrivals/thread-arrival.tsx';
import { LiveMark } from '../../teammate/companion/pill/live-mark.tsx';
import { StatusPill } from '../../teammate/companion/pill/status-pill.tsx';
import type { CompanionTitle } from '../../teammate/companion/status/view.ts';
import type { ArrivalPaint } from '../../teammate/hosts/teammate-host.ts';
import { FileCard } from '../../teammate/thread/rows/asked/file-card.tsx';
import { Row } from '../../teammate/thread/rows/row.tsx';
import { ago, receivedFile, sentAsk, sentTarget } from '../../teammate/thread/scripted/records.ts';
import { scriptedHost } from '../../teammate/thread/scripted/scripted-host.ts';
import { ScriptedThread } from '../../teammate/thread/scripted/scripted-thread.tsx';
import { KitRow } from '../kit-row.tsx';

const PICTURE = new URL('../../public/app-icon.png', import.meta.url).href;

/**
 * What the teammate is doing, and how many asks wait. The first two differ only in the count, to
 * show the quiet pill with and without one waiting.
 */
const LIVE: [live: CompanionTitle | null, waiting: number][] = [
  [null, 0],
  [null, 1],
  [{ kind: 'looking', ms: null }, 0],
  [{ kind: 'sending', pct: 42 }, 3],
  [{ kind: 'from', who: 'Ben' }, 0],
];

/**
 * The blank line and the single breaks are part of the case: a preview of text has both to deal
 * with.
 */
const NOTES = 'Minutes, 12 March\n\nFerry sign: Ben\nPoster: 400 copies\nNext meeting on Thursday';

/** What has come of each, and whether it was all. */
const COMING: Record<string, { files: string[]; paints: Partial<ArrivalPaint>[]; landed?: true }> = {
  'A picture': { files: ['image/png'], paints: [{ kind: 'image', dataUrl: PICTURE }] },
  'A text': { files: ['text/plain'], paints: [{ text: NOTES }] },
  'Several files': {
    files: ['image/png', 'text/plain', 'application/pdf', 'application/pdf'],
    paints: [
      { kind: 'image', dataUrl: PICTURE },
      { entry: 1, text: NOTES },
    ],
  },
  'Just landed': { files: ['application/pdf'], paints: [], landed: true },
};

export function CompanionPieces(): ReactNode {
  const { t, locale } = useTranslation();
  // Spread first on each pill, so a prop written after it wins. That is how the last pill is
  // paused although this says `paused: false`.
  const pill = { mode: 'tab', connected: true, paused: false, t, locale, onClick() {} };
  return (
    <>
      <KitRow name="What the teammate does">
        {LIVE.map(([live, waiting], at) => (
          <StatusPill key={at} {...pill} live={live} waiting={waiting} />
        ))}
        <StatusPill {...pill} live={null} waiting={0} paused />
        {(['idle', 'waiting', 'looking', 'found', 'paused'] as const).map((state) => (
          <LiveMark key={state} state={state} title={state} />
        ))}
      </KitRow>
      {Object.keys(COMING).map((name) => (
        <Coming key={name} name={name} />
      ))}
    </>
  );
}

/**
 * Plays an arrival over the bus, as often as the button is pressed. Each press moves to a new
 * round and so to a new id; the id is the key of `ThreadArrival`, which therefore starts afresh
 * and keeps nothing of the round before.
 */
function Coming({ name }: { name: string }): ReactNode {
  // The name comes from the keys of `COMING`, so there is always an entry.
  const { files, paints, landed } = COMING[name]!;
  const [round, setRound] = useState(0);
  // “A text” begins as `kit-A text-0` and is `kit-A text-1` after the first press. The name in it
  // keeps the rows apart on the bus.
  const id = `kit-${name}-${round}`;
  const [host] = useState(() => scriptedHost());
  const ask = sentAsk(id, name, { createdAt: ago(0.2), targets: [sentTarget(id)] });
  const [target] = ask.targets;
  const item = { type: 'arrival', key: id, at: 0, ask, target: target!, kind: 'person', newest: true } as const;
  const play = (): void => {
    // `round` keeps its old value until the next render, so the coming id is worked out here. It
    // must be built just like `id` above, or the events would go to a target that nobody draws.
    const next = `kit-${name}-${round + 1}`;
    setRound(round + 1);
    // The target is put on record under its new id before the first event names it. Only the
    // target's id is changed; the ask keeps the one of this round.
    rememberAsks([{ ...ask, targets: [{ ...target!, id: next }] }]);
    // One time for the whole play: the header, the paints and the end all carry it.
    const at = performance.now();
    // Only the first file gives the type, while `entries` counts them all: “Several files”
    // announces `image/png` and 4.
    publishArrival(next, { is: 'header', at, type: files[0]!, entries: files.length, kind: 'file' });
    // The short wait lets React draw the new round before the paints come.
    setTimeout(() => {
      for (const paint of paints) {
        // The defaults describe a text in the first file, with 60 of 100 bytes there, and the
        // paint's own fields win. The second paint of “Several files” sets `entry: 1`, so its text
        // belongs to the second file.
        const whole = { entry: 0, kind: 'text', bytes: 60, total: 100, type: '', ...paint } as const;
        publishArrival(next, { is: 'paint', at, paint: whole });
      }
      // Only “Just landed” gets this far. The others stop at their paints and stay under way.
      if (landed) publishArrival(next, { is: 'verified', at });
    }, 50);
  };
  // The card has a file only where the case has landed. Elsewhere it is `null`, and the slot says
  // that the file is still being received.
  return (
    <KitRow name={name}>
      <Button onClick={play}>Play</Button>
      <ScriptedThread host={host}>
        {(env) => (
          <Row k={id} side="theirs">
            <div className="tt-came">
              <ThreadArrival key={id} targetId={id} who="Ben" full>
                <FileCard
                  env={env}
                  item={item as never}
                  file={landed ? receivedFile(id, 'Lease signed.pdf') : null}
                  slot={{ state: 'receiving', header: { kind: 'file', name, type: files[0]!, entries: [] } }}
                />
              </ThreadArrival>
            </div>
          </Row>
        )}
      </ScriptedThread>
    </KitRow>
  );
}
