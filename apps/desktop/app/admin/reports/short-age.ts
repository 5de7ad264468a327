// Ages and addresses, as short as tables need them.

/** "59m", "23h", "2d". */
export function ago(time: string): string {
  // A clock may be a little late.
  const minutes = Math.max(0, Math.floor((Date.now() - Date.parse(time)) / 60_000));
  if (minutes < 60) return `${minutes}m`;
  const hours = Math.floor(minutes / 60);
  return hours < 24 ? `${hours}h` : `${Math.floor(hours / 24)}d`;
}

/** Its host and the beginning of its path. Of what is no address, the beginning. */
export function shortUrl(url: string | undefined): string {
  if (!url) return '';
  if (!URL.canParse(url)) return url.slice(0, 60);
  const { host, pathname } = new URL(url);
  return host + pathname.slice(0, 40);
}

/** Who writes a report writes its address, too: only one of the web may be opened. */
export function webAddress(url: string | undefined): string | null {
  return url && /^https?:\/\//i.test(url) && URL.canParse(url) ? url : null;
}
