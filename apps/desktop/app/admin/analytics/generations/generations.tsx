// What people make with the AI, and what it costs.
import type { ReactNode } from 'react';
import { Picker } from '../../countries/picker.tsx';
import { enumCodec, useUrlState } from '../../requests/url-state.ts';
import { ChosenCountry, PeopleNote, RangeControls } from '../sheet/range-controls.tsx';
import { useFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { useSheetAddress } from '../sheet/sheet-address.ts';
import { ByCountry } from './by-country.tsx';
import { genLede, kindLede } from './gen-figures.ts';
import { GEN_KIND_CODEC_VALUES, kindLabel } from './kinds.ts';
import { KindsCard } from './kinds-card.tsx';
import { Reconcile } from './reconcile.tsx';
import { Trend } from './trend.tsx';
import { ContentTypes, Doors } from './ways.tsx';

const KINDS = GEN_KIND_CODEC_VALUES.map((id) => ({ id, label: id === 'all' ? 'All kinds' : kindLabel(id) }));
const kindCodec = enumCodec(GEN_KIND_CODEC_VALUES, 'all');

/**
 * The range, the country and the kind are joined into one query, and its single answer feeds the
 * lede and the cards, so they speak of the same set of generations. Reconcile is drawn only while
 * no kind is chosen, since it weighs generations as a whole against everything spent on the AI.
 */
export function SysAdminGenerations(): ReactNode {
  const address = useSheetAddress();
  const [kind, setKind] = useUrlState('kind', kindCodec);
  const isAll = kind === 'all';
  // 'all' isn't sent: without a kind the query is just what the address gives. A chosen one is
  // appended, so 'deck' adds "&kind=deck", with the escaping left to URLSearchParams.
  const query = isAll ? address.query : `${address.query}&${new URLSearchParams({ kind })}`;
  const figures = useFigures('analytics/generations', query);
  const controls = (
    <>
      <RangeControls {...address} />
      <Picker name="Kind" options={KINDS} chosen={kind} isNarrowed={!isAll} onChoose={setKind} />
      <ChosenCountry {...address} />
    </>
  );
  // The wording of the lede follows the kind in the address, not something in the answer.
  return (
    <Sheet
      question="What do people make with the AI?"
      figures={figures}
      controls={controls}
      lede={(answer) => (isAll ? genLede : kindLede)(answer)}
    >
      {(d) => (
        <>
          <Trend d={d} />
          <KindsCard d={d} />
          <Doors d={d} />
          <ContentTypes d={d} />
          <ByCountry d={d} country={address.country} onPick={address.pickCountry} />
          {isAll && <Reconcile d={d} />}
          <small>
            <PeopleNote people={address.people} />
          </small>
        </>
      )}
    </Sheet>
  );
}
