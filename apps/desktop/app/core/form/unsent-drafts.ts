// What people have typed in the forms of partners and staff, and not sent. It outlives a reload: a phone closes the page while its
// person takes a picture of their card. It goes with the tab, and when they sign out.
import { createStore, type Store } from '../store.ts';

const KEY = 'lx_unsent:';

type Drafts<Draft> = Readonly<Record<string, Draft>>;

/** By what they are for. The parts named in `passing` are of this page's own, and go with it. */
export function unsentDrafts<Draft extends object>(
  name: string,
  passing: readonly string[] = [],
): Store<Drafts<Draft>> {
  const key = KEY + name;
  const drafts = createStore(readDrafts<Draft>(key));
  drafts.subscribe(() => {
    const { '': nobodys, ...own } = drafts.get();
    // A picture in small would fill the storage; its file has arrived, and its name stands there.
    const text = JSON.stringify(own, (part, value) =>
      passing.includes(part) ? undefined : part === 'preview' ? '' : value,
    );
    try {
      sessionStorage.setItem(key, text);
    } catch {
      // They last as long as the page.
    }
  });
  return drafts;
}

function readDrafts<Draft>(key: string): Drafts<Draft> {
  try {
    return Object(JSON.parse(sessionStorage.getItem(key) ?? '{}'));
  } catch {
    return {};
  }
}

/** Somebody else is here now. */
export function forgetUnsentDrafts(): void {
  for (const key of Object.keys(sessionStorage)) if (key.startsWith(KEY)) sessionStorage.removeItem(key);
}
