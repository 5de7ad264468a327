// What people make with the AI, and what it costs.
import type { ReactNode } from 'react';
import { ChosenCountry, PeopleNote, RangeControls } from '../sheet/range-controls.tsx';
import { useFigures } from '../sheet/read-figures.ts';
import { Sheet } from '../sheet/sheet.tsx';
import { useSheetAddress } from '../sheet/sheet-address.ts';
import { ByCountry } from './by-country.tsx';
import { genLede } from './gen-figures.ts';
import { KindsCard } from './kinds-card.tsx';
import { Reconcile } from './reconcile.tsx';
import { Trend } from './trend.tsx';
import { ContentTypes, Doors } from './ways.tsx';

export function SysAdminGenerations(): ReactNode {
  const address = useSheetAddress();
  const figures = useFigures('analytics/generations', address.query);
  const controls = (
    <>
      <RangeControls {...address} />
      <ChosenCountry {...address} />
    </>
  );
  return (
    <Sheet question="What do people make with the AI?" figures={figures} controls={controls} lede={genLede}>
      {(d) => (
        <>
          <Trend d={d} />
          <KindsCard d={d} />
          <Doors d={d} />
          <ContentTypes d={d} />
          <ByCountry d={d} country={address.country} onPick={address.pickCountry} />
          <Reconcile d={d} />
          <small>
            <PeopleNote people={address.people} />
          </small>
        </>
      )}
    </Sheet>
  );
}
