// What the person has chosen for the aids of the editor in the workspace on this computer.
import { mkdir, readFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { atomicWrite } from '../../files/atomic-write.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { failure, json } from '../answers.ts';
import type { RouteTable } from '../api-call.ts';

const ROUTE = '/ai/doc-autocomplete/preference';

/**
 * Both routes go through the same file, so a saved choice shows at the next GET without any state
 * held in memory.
 */
export function preferenceRoutes(store: LocalStore): RouteTable {
  const path = () => store.appPath('preferences', 'writing.json');
  return {
    async [`GET ${ROUTE}`]() {
      // A file that can't be read, as before the first choice, counts as an empty object.
      const kept = await readFile(await path(), 'utf8').then(JSON.parse, () => ({}));
      // Only a stored false switches the aid off: {} gives true, {"suggestions":false} gives
      // false.
      return json(200, { enabled: kept?.suggestions !== false });
    },
    async [`PUT ${ROUTE}`](call) {
      const { enabled } = call.json();
      // The text "false" is refused too: once saved, it would be read back as true.
      if (typeof enabled !== 'boolean') return failure(400, 'enabled must be true or false');
      const at = await path();
      // The folder may not be there at the first save; with `recursive`, one that exists is no
      // error.
      await mkdir(dirname(at), { recursive: true });
      await atomicWrite(at, JSON.stringify({ suggestions: enabled }));
      return json(200, { enabled });
    },
  };
}
