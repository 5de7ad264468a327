// How people use chat with Vyr, what comes of it, and what it costs.
import type { ReactNode } from 'react';
import { Segmented } from '../../kit/segmented.tsx';
import { enumCodec, useUrlState } from '../../requests/url-state.ts';
import { ChosenCountry, PeopleNote, RangeControls } from '../sheet/range-controls.tsx';
import { useFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { useSheetAddress } from '../sheet/sheet-address.ts';
import { lede } from './chat-figures.ts';
import { Cost } from './cost.tsx';
import { Overview } from './overview.tsx';
import { ByCountry } from './panels.tsx';
import { Uses } from './uses.tsx';

/**
 * Order and labels of the switch. The ids must match the list in viewCodec, which reads them back
 * from the address.
 */
const VIEWS = [
  { id: 'overview', label: 'Overview' },
  { id: 'uses', label: 'What for' },
  { id: 'cost', label: 'Cost' },
  { id: 'countries', label: 'Countries' },
] as const;
/**
 * Derived from VIEWS, so an id that isn't offered there is a type error wherever a view is
 * compared or set.
 */
type View = (typeof VIEWS)[number]['id'];
/** Those of long ago open the first. */
const viewCodec = enumCodec<View>(['overview', 'uses', 'cost', 'countries'], 'overview');

export function SysAdminChatStats(): ReactNode {
  // The one source of range, people and country: it feeds the request, the controls and the
  // country table, so these can't disagree.
  const address = useSheetAddress();
  const [view, setView] = useUrlState('view', viewCodec);
  // The view is no part of this call: one answer holds what the four views draw.
  const figures = useFigures('analytics/chat', address.query);
  const controls = (
    <>
      <Segmented label="View" value={view} options={VIEWS} onChange={setView} />
      <RangeControls {...address} />
      <ChosenCountry {...address} />
    </>
  );
  // Sheet gets `lede` as a function and the body as a child function; both take the loaded answer,
  // so neither has to deal with its absence. Picking a row under Countries goes back through
  // `address`, and from there into the query.
  return (
    <Sheet question="Do people chat with Vyr?" figures={figures} controls={controls} lede={lede}>
      {(d) => (
        <>
          {view === 'overview' && <Overview d={d} />}
          {view === 'uses' && <Uses d={d} />}
          {view === 'cost' && <Cost d={d} />}
          {view === 'countries' && <ByCountry d={d} country={address.country} onPick={address.pickCountry} />}
          <small>
            <PeopleNote people={address.people} />
          </small>
        </>
      )}
    </Sheet>
  );
}
