// The pieces of the account's area that need a program which isn't here: the people in one's photos, devices nearby, updates.
import { type ReactNode, useState } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { LabsRows } from '../../teammate/settings/labs/labs-rows.tsx';
import { NearbyLabsRow } from '../../teammate/settings/labs/nearby/nearby-labs-row.tsx';
import { sampleNearby } from '../../teammate/settings/labs/nearby/sample-nearby.ts';
import { PeopleConsent } from '../../teammate/settings/photo-people/people-consent.tsx';
import { PeopleHome } from '../../teammate/settings/photo-people/people-home.tsx';
import { PersonPage } from '../../teammate/settings/photo-people/person-page.tsx';
import { samplePeople } from '../../teammate/settings/photo-people/sample-people.ts';
import { usePeopleView } from '../../teammate/settings/photo-people/use-people-view.ts';
import { ReportSheet } from '../../teammate/settings/report/report-sheet.tsx';
import { ScriptedSettings } from '../../teammate/settings/scripted/scripted-settings.tsx';
import type { StepContext } from '../../teammate/settings/stack/step-context.ts';
import { PhoneVersionRow } from '../../teammate/settings/versions/version-row.tsx';
import { scriptedHost } from '../../teammate/thread/scripted/scripted-host.ts';
import { KitRow } from '../kit-row.tsx';

/**
 * `as const` makes `caps` a readonly empty tuple, which doesn't fit where a changeable array is
 * expected. That is why the row below spreads this and puts a fresh `caps` in.
 */
const PHONE = { protocol: 1, shell: '1.3.0', build: '57', platform: 'ios', caps: [] } as const;

/**
 * People, Nearby and Report are components and not code inside the callbacks, because they keep
 * state: a hook called in a callback would belong to whichever component runs it.
 */
export function AccountPieces(): ReactNode {
  return (
    <>
      <Piece name="People in photos">{(ctx) => <People ctx={ctx} />}</Piece>
      <Piece name="Before anybody is looked for">
        {({ t }) => <PeopleConsent t={t} bridge={samplePeople()} onNo={() => {}} />}
      </Piece>
      <Piece name="In trial">{(ctx) => <LabsRows ctx={ctx} />}</Piece>
      <Piece name="Devices nearby">{(ctx) => <Nearby ctx={ctx} />}</Piece>
      <Piece name="A phone’s version">
        {({ t }) => <PhoneVersionRow t={t} info={{ ...PHONE, caps: [] }} />}
      </Piece>
      <Piece name="A report">{() => <Report />}</Piece>
    </>
  );
}

/**
 * Takes a function as its child, which ScriptedSettings calls with the context. Each piece makes
 * its own host, so they don't share one.
 */
function Piece({ name, children }: { name: string; children(ctx: StepContext): ReactNode }): ReactNode {
  const [host] = useState(() => scriptedHost());
  return (
    <KitRow name={name}>
      <ScriptedSettings host={host}>{children}</ScriptedSettings>
    </KitRow>
  );
}

function People({ ctx: { t, say } }: { ctx: StepContext }): ReactNode {
  // Kept in state so that the view and both pages work on the same sample. A new one on each
  // drawing would lose what was changed and give the hook another source.
  const [bridge] = useState(() => samplePeople());
  const { view } = usePeopleView(bridge);
  const [open, setOpen] = useState<string | null>(null);
  // No view yet means nothing to draw. This return has to stay below the hooks.
  if (!view) return null;
  const given = { t, say, bridge, view };
  // `open` is the id of the person shown, or null for the overview. Choosing somebody sets it, and
  // `onGone` clears it, so the page of a person who is gone gives way to the list.
  if (!open) return <PeopleHome {...given} onOpen={setOpen} />;
  return <PersonPage {...given} id={open} onGone={() => setOpen(null)} />;
}

function Nearby({ ctx }: { ctx: StepContext }): ReactNode {
  // Made once per mount, so the row keeps talking to the same service when it is drawn again.
  const [service] = useState(() => sampleNearby());
  return <NearbyLabsRow ctx={ctx} service={service} />;
}

function Report(): ReactNode {
  // The sheet is mounted only while this is true. Closing it removes it with its state, and the
  // next opening starts afresh.
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Button onClick={() => setOpen(true)}>Open</Button>
      {isOpen && <ReportSheet from={null} surface="browser" knownEmail={null} onClose={() => setOpen(false)} />}
    </>
  );
}
