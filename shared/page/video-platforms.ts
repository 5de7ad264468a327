// Tells the addresses of the video platforms whose players a page can hold. The shell and the document frame ask the
// same function, so that both take an embedded player for a video.

const PLATFORM_HOSTS: ReadonlySet<string> = new Set([
  'youtube.com',
  'youtu.be',
  'm.youtube.com',
  'youtube-nocookie.com',
  'vimeo.com',
  'player.vimeo.com',
]);

/** An address without a host of its own is read from the window's address. */
export function isVideoPlatformUrl(address: string, base = ownAddress()): boolean {
  try {
    const { hostname } = new URL(address, base);
    return PLATFORM_HOSTS.has(hostname.toLowerCase().replace(/^www\./, ''));
  } catch {
    return false;
  }
}

function ownAddress(): string | undefined {
  return (globalThis as { location?: { href: string } }).location?.href;
}
