// Which days a sheet is of, and who is counted in it.
import type { ReactNode } from 'react';
import { GEN_PEOPLE, GEN_RANGES, type People } from '#shared/service/admin/analytics/window.ts';
import { Segments } from '../../../core/kit/controls/segments.tsx';
import { flaggedName, isRegionCode } from '../../countries/names.ts';
import { keepKeyboard } from '../../kit/keyboard-back.ts';
import type { SheetAddress } from './sheet-address.ts';

const RANGES = GEN_RANGES.map((days) => ({ id: String(days), label: `${days} days` }));
const PEOPLE_LABEL: Record<People, string> = { real: 'Real people', everyone: 'With our team' };
const PEOPLE = GEN_PEOPLE.map((id) => ({ id, label: PEOPLE_LABEL[id] }));

export type RangeControlsProps = Pick<SheetAddress, 'days' | 'setDays' | 'people' | 'setPeople'>;

export function RangeControls({ days, setDays, people, setPeople }: RangeControlsProps): ReactNode {
  return (
    <>
      <RangeControl days={days} setDays={setDays} />
      <PeopleControl people={people} setPeople={setPeople} />
    </>
  );
}

/** For a sheet that is always of the same days. */
export const PeopleControl = ({ people, setPeople }: Pick<SheetAddress, 'people' | 'setPeople'>): ReactNode => (
  <Segments name="Who is counted" options={PEOPLE} chosen={people} onChoose={setPeople} />
);

/** For a sheet that always counts the same people. */
export function RangeControl({ days, setDays }: Pick<SheetAddress, 'days' | 'setDays'>): ReactNode {
  return (
    <Segments name="Range" options={RANGES} chosen={String(days)} onChoose={(id) => setDays(Number(id))} />
  );
}

export function PeopleNote({ people }: { people: People }): ReactNode {
  return people === 'real'
    ? 'Real people only — no test, guest or team accounts.'
    : 'Including our own team (dogfood, admin, comp). Test and guest accounts never count.';
}

/** The one country that a sheet is of, and the way back to all. Nothing while there is none. */
export function ChosenCountry({
  country,
  pickCountry,
}: Pick<SheetAddress, 'country' | 'pickCountry'>): ReactNode {
  if (!country) return null;
  const name = isRegionCode(country) ? flaggedName(country) : 'No country on record';
  const leave = (): void => {
    const goBack = keepKeyboard();
    pickCountry(country);
    goBack();
  };
  return (
    <button type="button" className="ds-chip" aria-pressed="true" onClick={leave}>
      Only {name} <span aria-hidden="true">×</span>
      <span className="ds-hidden-text">, show all countries</span>
    </button>
  );
}
