/**
 * A student who has picked their name comes with a ticket in the page's address, and the service knows by the address that an answer is
 * sent from whose it is. Many send that address on to a classmate, who would answer in their name: so this tab keeps the ticket, and
 * the address is everybody's. Whoever opens that in the same tab is the next one at a school's computer.
 */

const TICKET = 'ticket';
/** A page may call something of its own so, too. */
const ITS_LOOK = /^[\w-]{24}$/;
const PLACE = `lx-class-ticket ${location.pathname}`;

export function keepTicket(): void {
  const address = new URL(location.href);
  const ticket = address.searchParams.get(TICKET);
  if (!ticket || !ITS_LOOK.test(ticket)) {
    if (isOpenedAnew()) forgetTicket();
    return;
  }
  try {
    sessionStorage.setItem(PLACE, ticket);
    address.searchParams.delete(TICKET);
    history.replaceState(history.state, '', address);
  } catch {
    // Where nothing can be kept, it stays in the address.
  }
}

/** By its address or from elsewhere: not loaded again, and not come back to from another page of the site. */
function isOpenedAnew(): boolean {
  const [opening] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  return opening?.type === 'navigate' && URL.parse(document.referrer)?.origin !== location.origin;
}

function forgetTicket(): void {
  try {
    sessionStorage.removeItem(PLACE);
  } catch {
    // Where nothing can be kept, there is none.
  }
}

/** For each request that brings an answer. */
export function fromStudent(): Pick<RequestInit, 'referrer'> {
  try {
    const ticket = sessionStorage.getItem(PLACE);
    return ticket ? { referrer: `${location.pathname}?${new URLSearchParams({ [TICKET]: ticket })}` } : {};
  } catch {
    return {};
  }
}
