// What a sheet is of that can show a single country: its days, who is counted, and where they live.
import type { ReactNode } from 'react';
import { CountryPicker, type CountryPickerProps } from '../../countries/mix-pieces.tsx';
import { RangeControls } from './range-controls.tsx';
import type { SheetAddress } from './sheet-address.ts';

export interface SheetControlsProps {
  address: SheetAddress;
  /** Not known before the first answer. */
  countries: CountryPickerProps['options'] | undefined;
  /** What else the sheet lets people choose. */
  children?: ReactNode;
}

export function SheetControls({ address, countries = [], children }: SheetControlsProps): ReactNode {
  return (
    <>
      <RangeControls {...address} />
      {children}
      <CountryPicker value={address.country ?? ''} options={countries} onChange={address.pickCountry} />
    </>
  );
}
