/**
 * A student who has picked their name comes with a ticket in the page's address, and the service knows by the address that an answer is
 * sent from whose it is. Many send that address on to a classmate, who would answer in their name: so this tab keeps the ticket, and
 * the address is everybody's.
 */

const TICKET = 'ticket';
/** A page may call something of its own so, too. */
const ITS_LOOK = /^[\w-]{24}$/;
const PLACE = `lx-class-ticket ${location.pathname}`;

export function keepTicket(): void {
  const address = new URL(location.href);
  const ticket = address.searchParams.get(TICKET);
  if (!ticket || !ITS_LOOK.test(ticket)) return;
  try {
    sessionStorage.setItem(PLACE, ticket);
    address.searchParams.delete(TICKET);
    history.replaceState(history.state, '', address);
  } catch {
    // Where nothing can be kept, it stays in the address.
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
