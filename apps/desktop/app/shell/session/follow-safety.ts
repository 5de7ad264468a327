// Keeps what protects a reader in step with who is signed in. The workspace on this computer has no readers to protect.
import { isLocalContext } from '../../core/host/host.ts';
import { session } from '../../core/session/session.ts';
import { loadSafety } from '../../reader-safety/reader-safety.ts';

/** Works until the function that it answers is called. */
export function followSafety(): () => void {
  let loadedFor: string | null | undefined;
  return session.subscribe(() => {
    const { user, authChecked } = session.get();
    const id = user?.id ?? null;
    if (!authChecked || id === loadedFor || isLocalContext()) return;
    loadedFor = id;
    void loadSafety(id !== null, id);
  });
}
