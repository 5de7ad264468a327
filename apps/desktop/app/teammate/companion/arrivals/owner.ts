// One host at a time tells of arrivals. A screen that goes and comes again at once, for the same host, finds all as it was.
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { forgetArrivals } from './arrival-index.ts';
import { resetArrivalBus } from './bus.ts';

let owner: TeammateHost | null = null;
let leaving: ReturnType<typeof setTimeout> | undefined;

/** Until the function that it answers is called. */
export function claimArrivals(host: TeammateHost): () => void {
  clearTimeout(leaving);
  if (owner && owner !== host) forget();
  owner = host;
  return () => {
    if (owner !== host) return;
    clearTimeout(leaving);
    leaving = setTimeout(() => {
      if (owner !== host) return;
      owner = null;
      forget();
    }, 0);
  };
}

function forget(): void {
  forgetArrivals();
  resetArrivalBus();
}
