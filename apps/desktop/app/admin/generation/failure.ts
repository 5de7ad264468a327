// Why a run has failed, as "CODE: some words". Either may be missing.

export interface Failure {
  code: string;
  message: string;
}

export function parseFailure(lastError?: string | null): Failure | null {
  const raw = lastError?.trim() ?? '';
  if (!raw) return null;
  const colon = raw.indexOf(':');
  if (colon <= 0) return /\s/.test(raw) ? { code: '', message: raw } : { code: raw, message: '' };
  const code = raw.slice(0, colon).trim();
  const message = raw.slice(colon + 1).trim();
  // Some say their code twice.
  const again = `${code}:`;
  return { code, message: message.startsWith(again) ? message.slice(again.length).trim() : message };
}
