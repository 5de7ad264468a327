// The run that is replayed, in the address and in what somebody looks for.
import { editQuery } from '../../../core/address/address-bar.ts';

/** Null leaves the replay. */
export function writeRunParam(cs: string | null): void {
  editQuery((params) => {
    if (cs) {
      params.set('tab', 'create-flows');
      params.set('run', cs);
    } else params.delete('run');
    return true;
  });
}

/** The create session of an address that was pasted, or else the text itself. Empty for nothing. */
export function runKeyIn(text: string): string {
  const inAddress = [...text.matchAll(/[?&]cs=([a-z0-9]+)/gi)].at(-1)?.[1];
  return inAddress ?? text.trim();
}
