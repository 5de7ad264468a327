// The address with which this window was loaded. The program soon leads the person on and tidies what it has used: whoever
// wants to know what brought them here, or what they came for, asks for this one.

/** Read with the program's first code. */
const ARRIVAL = typeof location === 'undefined' ? '' : location.href;

export function arrivalAddress(): string {
  return ARRIVAL;
}

/** "?" and its parameters, or nothing. */
export function arrivalQuery(): string {
  return URL.canParse(ARRIVAL) ? new URL(ARRIVAL).search : '';
}

let isTaken = false;

/** For what is done once: its query the first time, and afterwards that of the address as it is by then. */
export function takeArrivalQuery(): string {
  if (isTaken) return location.search;
  isTaken = true;
  return arrivalQuery();
}
