// Whether somebody is told of the key that shows the search from anywhere. Whoever has just begun has enough to look at.
export interface KeyTipFacts {
  mac: boolean;
  keyTipDone?: boolean | undefined;
  searches?: number | undefined;
  /** When the person was first left to use the product. */
  firstUseAt?: number | undefined;
  /** It was turned down in another place. */
  declinedElsewhere: boolean;
  keyOn: boolean;
  /** How the key stands with the operating system. */
  keyState: string | null;
}

export const KEY_TIP_SEARCHES = 5;

export function shouldOfferKeyTip(facts: KeyTipFacts, now: number): boolean {
  const { mac, keyTipDone, searches = 0, firstUseAt = 0, declinedElsewhere, keyOn, keyState } = facts;
  if (!mac || keyTipDone || declinedElsewhere || !keyOn || keyState !== 'needs-permission') return false;
  return searches >= KEY_TIP_SEARCHES || (firstUseAt > 0 && dayOf(now) > dayOf(firstUseAt));
}

/** Counts the days of the calendar here. */
function dayOf(time: number): number {
  const date = new Date(time);
  return Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / 86_400_000;
}
