// The service's build version, read once for the analytics events.

const LONGEST_VERSION = 64;

let version: string | undefined;
let reading: Promise<void> | undefined;

/** Settles when the version has been read once, whatever came of it. */
export function fetchAppVersion(): Promise<void> {
  reading ??= read();
  return reading;
}

export function appVersion(): string | undefined {
  return version;
}

async function read(): Promise<void> {
  try {
    const response = await fetch('/api/v1/version');
    if (!response.ok) return;
    const answer = (await response.json()) as { version?: unknown } | null;
    if (typeof answer?.version === 'string' && answer.version)
      version = answer.version.slice(0, LONGEST_VERSION);
  } catch {
    // Without a version, events go without one.
  }
}
