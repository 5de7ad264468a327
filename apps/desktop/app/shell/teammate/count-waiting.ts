// Whoever has opened the teammate in this window is told in the sidebar how many asks wait on them, also after they have left it.
import { session } from '../../core/session/session.ts';
import { retainWebCompanion } from '../../teammate/companion/status/web-companion.ts';
import type { TeammateHost } from '../../teammate/hosts/teammate-host.ts';

let counted: { host: TeammateHost; end(): void } | null = null;

/** Until the person signs out, or has another host. */
export function countWaitingAsks(host: TeammateHost): void {
  if (counted?.host === host) return;
  counted?.end();
  const { release } = retainWebCompanion(host);
  const endSession = session.subscribe(() => session.get().user || counted?.end());
  counted = {
    host,
    end() {
      counted = null;
      endSession();
      release();
    },
  };
}
