// Hands a finished file to the browser, which puts it with the person's downloads.

/** The browser has long taken the bytes by then. */
const KEPT_FOR_DOWNLOAD_MS = 10_000;

export function saveDownload(bytes: Blob, name: string): void {
  const link = Object.assign(document.createElement('a'), { href: URL.createObjectURL(bytes), download: name });
  document.body.append(link);
  try {
    link.click();
  } finally {
    link.remove();
    setTimeout(() => URL.revokeObjectURL(link.href), KEPT_FOR_DOWNLOAD_MS);
  }
}
