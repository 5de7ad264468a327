/** How the phone's program says no: the page reads the code at the beginning. */
export function refuse(code: 'cancelled' | 'denied' | 'bad_args' | 'failed', message = ''): never {
  throw Object.assign(new Error(message || code), { code });
}
