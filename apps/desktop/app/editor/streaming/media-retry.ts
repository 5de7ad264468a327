// A page may name its pictures before they are made. Those of the app's own that fail to load are tried again.

const DELAYS_MS = [1500, 4000, 10_000];
const OWN_MEDIA = /^\/api\/v1\/(?:media|preview)\//;

/** Answers the function that ends it, with the tries that are still waiting. */
export function watchMediaRetry(doc: Document, delays: readonly number[] = DELAYS_MS): () => void {
  const tries = new WeakMap<Element, { address: string; turn: number }>();
  const waiting = new Set<ReturnType<typeof setTimeout>>();
  const retry = (event: Event) => {
    const img = event.target as HTMLImageElement | null;
    if (img?.localName !== 'img' || !isOwnMedia(img.src)) return;
    const address = withoutRetry(img.getAttribute('src') ?? '');
    const before = tries.get(img);
    const turn = before?.address === address ? before.turn + 1 : 1;
    const delay = delays[turn - 1];
    if (delay === undefined) return;
    tries.set(img, { address, turn });
    const timer = setTimeout(() => {
      waiting.delete(timer);
      const isStillWanted = img.isConnected && withoutRetry(img.getAttribute('src') ?? '') === address;
      if (isStillWanted) img.setAttribute('src', withRetry(address, turn));
    }, delay);
    waiting.add(timer);
  };
  doc.addEventListener('error', retry, true);
  return () => {
    doc.removeEventListener('error', retry, true);
    for (const timer of waiting) clearTimeout(timer);
  };
}

/** Puts the addresses that were tried again into the next version of the page, which would load them anew otherwise. */
export function keepRetriedMedia(live: Document, next: Document): void {
  const retried = new Map<string, string>();
  for (const img of live.querySelectorAll('img[src*="lx_retry="]')) {
    const address = img.getAttribute('src') ?? '';
    retried.set(withoutRetry(address), address);
  }
  if (!retried.size) return;
  for (const img of next.querySelectorAll('img[src]')) {
    const address = retried.get(img.getAttribute('src') ?? '');
    if (address) img.setAttribute('src', address);
  }
}

function isOwnMedia(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const { origin, pathname } = new URL(address);
  return origin === location.origin && OWN_MEDIA.test(pathname);
}

function withoutRetry(address: string): string {
  return address.replace(/([?&])lx_retry=\d+(&|(?=#|$))/, (_, before, after) => (after ? before : ''));
}

function withRetry(address: string, turn: number): string {
  const [, path = '', fragment = ''] = /^([^#]*)(.*)$/s.exec(address) ?? [];
  return `${path}${path.includes('?') ? '&' : '?'}lx_retry=${turn}${fragment}`;
}
