// What the people in the person's photos have in the settings: a door, and the steps behind it.
import type { ReactNode } from 'react';
import type { StepContext, StepRecord } from '../stack/step-context.ts';
import type { Steps } from '../stack/steps.ts';
import type { SettingsRows } from '../you/row-table.ts';
import { SettingRow } from '../you/setting-row.tsx';
import { PeopleConsent } from './people-consent.tsx';
import { nameOf, PeopleHome } from './people-home.tsx';
import { PersonPage } from './person-page.tsx';
import { type PeopleView, photoPeopleBridge } from './photo-people-bridge.ts';
import { usePeopleView } from './use-people-view.ts';

/**
 * The key is the row's name in the settings table, and the door draws itself or nothing, so the
 * table needs no condition of its own.
 */
export const photoPeopleRows: SettingsRows = { photoPeople: PhotoPeopleDoor };

/** By name, or by the kind that stands before an id. */
export const photoPeopleSteps: Steps = {
  'settings:photo-people': (ctx) => onComputer(ctx, <PhotoPeopleBody ctx={ctx} />),
  'photo-person': (ctx, id) => onComputer(ctx, <PhotoPersonBody ctx={ctx} id={id} />),
};

/** Null where nobody is looked for in photos: the address was copied from a computer that does. */
function onComputer({ t }: StepContext, body: ReactNode): StepRecord | null {
  // Asked each time a step is built, so neither body is put in a sheet where there is no bridge.
  if (!photoPeopleBridge()) return null;
  return { title: t('teammate.people.row.title'), youStep: true, labelledBy: HEADING, body };
}

/**
 * Both bodies put this id on their h2, and the step record names it in `labelledBy`. A body
 * without that heading would leave its sheet without a name.
 */
const HEADING = 'tph-heading';

function PhotoPeopleDoor({ ctx: { t, go } }: { ctx: StepContext }): ReactNode {
  const { view } = usePeopleView();
  // Shut means that the people can't be shown now. The door then stays for one reason, that faces
  // are stored: locked with `stored: true` reads as 'stored', locked with `stored: false` draws
  // nothing.
  const isShut = view?.state === 'unavailable' || view?.state === 'locked';
  if (!view || (isShut && !view.stored)) return null;
  const state = isShut ? 'stored' : view.state;
  return (
    <SettingRow
      title={t('teammate.people.row.title')}
      sub={t(`teammate.people.row.${state}`)}
      testId="photo-people"
      onOpen={() => go('settings:photo-people')}
    />
  );
}

function PhotoPeopleBody({ ctx }: { ctx: StepContext }): ReactNode {
  const { t, say, go, back } = ctx;
  const bridge = photoPeopleBridge();
  // The bridge is handed in so that the view comes from the same object on which the buttons below
  // act.
  const { view } = usePeopleView(bridge);
  if (!bridge || !view) return null;
  // Off has two meanings here. With nothing stored the person is asked for consent; with faces
  // still stored they get the home page, under the heading for off.
  const isOff = view.state === 'off';
  return (
    <>
      <h2 id={HEADING} className="tph-heading">
        {t(isOff ? 'teammate.people.sheet.title' : 'teammate.people.row.title')}
      </h2>
      {isOff && !view.stored ? (
        <PeopleConsent t={t} bridge={bridge} hidesTitle onNo={back} />
      ) : (
        <PeopleHome {...{ t, say, bridge, view }} onOpen={(id) => go(`photo-person:${id}`)} />
      )}
    </>
  );
}

function PhotoPersonBody({ ctx, id }: { ctx: StepContext; id: string }): ReactNode {
  const { t, say, back } = ctx;
  const bridge = photoPeopleBridge();
  const { view } = usePeopleView(bridge);
  // One person can be shown in the state 'on' alone. Until the first read `view` is null, and that
  // draws nothing too.
  if (!bridge || view?.state !== 'on') return null;
  return (
    <>
      <h2 id={HEADING} className="tph-heading" dir="auto" data-lx-private="people">
        {headingOf(ctx, view, id)}
      </h2>
      <PersonPage {...{ t, say, bridge, view, id }} onGone={back} />
    </>
  );
}

function headingOf({ t }: StepContext, { people }: PeopleView, id: string): string {
  // An address can hold an id that nobody has, and a person can go while their page is open. The
  // heading is empty then.
  const person = people.find((one) => one.id === id);
  return person ? nameOf(t, person) : '';
}
