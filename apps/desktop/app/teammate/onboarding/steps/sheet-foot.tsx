// The row of actions below a step or sheet of the first run. It stays where it is while what is above it scrolls.
import { createContext, type HTMLAttributes, type ReactNode, use } from 'react';
import { createPortal } from 'react-dom';

/** The sheet's place for it: an element of the class "tmo-foot-slot" below what scrolls. */
export const FootSlot = createContext<HTMLElement | null>(null);

export interface SheetFootProps extends HTMLAttributes<HTMLDivElement> {
  /** Outside such a sheet the row looks as its class alone says. */
  own?: boolean;
}

export function SheetFoot({ own, className = '', ...rest }: SheetFootProps): ReactNode {
  const slot = use(FootSlot);
  const name = own && !slot ? className : `tmo-foot ${className}`.trim();
  const row = <div {...rest} className={name} />;
  return slot ? createPortal(row, slot) : row;
}
