// What the operating system has to allow for files to be found and sent. On Linux, nothing; of other systems, this program
// knows none.
import type { Verbs } from './areas.ts';

export function permissionVerbs(): Verbs {
  return { state: () => ({ platform: 'other', statuses: {} }) };
}
