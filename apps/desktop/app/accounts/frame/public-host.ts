// Where a person's published pages are.

/** Below `host`, which may name a port. */
export function publicHostFor(handle: string, host: string): string {
  const colon = host.lastIndexOf(':');
  const [name, port] = colon > 0 ? [host.slice(0, colon), host.slice(colon)] : [host, ''];
  return `${handle}.sites.${name}${port}`;
}
