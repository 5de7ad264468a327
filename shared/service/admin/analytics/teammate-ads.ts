// What the teammate's advertisements bring.
import type { SheetWindow } from './window.ts';

export interface TeammateAds {
  window: SheetWindow;
  ads: {
    campaign: string;
    ad: string;
    landings: number;
    signups: number;
    qualified: number;
    returned: number;
    returnBase: number;
    /**
     * In cents: 1250 is 12.50. Null means no figure, which differs from a cost of 0.
     */
    perQualifiedCents: number | null;
  }[];
}
