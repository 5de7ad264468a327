// The address is kept in step with what is on screen without ever reloading. Reading or writing it never throws:
// an unreadable query counts as empty, and a refused change leaves the screen as it is.

/** The parameters of a query text, or none when it cannot be read. */
export function readQuery(query: string): URLSearchParams {
  try {
    return new URLSearchParams(query);
  } catch {
    return new URLSearchParams();
  }
}

/** The parameters of the page's own address. */
export function addressQuery(): URLSearchParams {
  return typeof location === 'undefined' ? new URLSearchParams() : readQuery(location.search);
}

/** "?" and the query, or nothing when it is empty. */
export function queryText(params: URLSearchParams): string {
  const text = params.toString();
  return text && `?${text}`;
}

/**
 * Changes the query of the current history entry in place. `change` answers false when there is nothing to write.
 * The fragment stays unless another one is given.
 */
export function editQuery(change: (params: URLSearchParams) => boolean, fragment?: string): void {
  try {
    const params = readQuery(location.search);
    if (!change(params)) return;
    replaceAddress(location.pathname + queryText(params) + (fragment ?? location.hash));
  } catch {
    // No window, or the browser refuses the change.
  }
}

/** Replaces the current history entry and keeps its state, unless another state is given. */
export function replaceAddress(address: string, state: unknown = history.state): void {
  try {
    history.replaceState(state, '', address);
    tellOfChange();
  } catch {
    // The place on screen holds; the address follows with the next change.
  }
}

/** Adds a history entry, so that Back leads to where the person is now. */
export function pushAddress(address: string): void {
  try {
    if (address === location.pathname + location.search + location.hash) return;
    history.pushState({}, '', address);
    tellOfChange();
  } catch {
    // As above.
  }
}

/** Hears of what is written here and of Back and Forward, until the function that it answers is called. */
export function onAddressChange(hear: () => void): () => void {
  hearers.add(hear);
  window.addEventListener('popstate', hear);
  return () => {
    hearers.delete(hear);
    window.removeEventListener('popstate', hear);
  };
}

const hearers = new Set<() => void>();

function tellOfChange(): void {
  for (const hear of hearers) hear();
}
