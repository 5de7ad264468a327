// Marks the requests that the desktop program sends to the service while somebody works in its main window.

const USAGE_HEADER = 'X-LX-Usage';

export function desktopUsageHeaders(): Record<string, string> {
  return { [USAGE_HEADER]: 'desktop' };
}

/** Changes the headers in place. A page can't set the mark itself. */
export function withDesktopUsageHeader(headers: Headers, isCloudWindowShown: () => boolean): Headers {
  headers.delete(USAGE_HEADER);
  if (!isShown(isCloudWindowShown)) return headers;
  for (const [name, value] of Object.entries(desktopUsageHeaders())) headers.set(name, value);
  return headers;
}

function isShown(ask: () => boolean): boolean {
  try {
    return ask();
  } catch {
    return true;
  }
}
