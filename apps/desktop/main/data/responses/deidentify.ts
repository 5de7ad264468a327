// Answers without who gave them: names become tokens, the same for the same name, and all else that names a person goes.
import { createHmac } from 'node:crypto';

export type PersonalMark = 'name' | 'identity' | 'redact';
export const REDACTED = '[redacted]';

/** `tokens` is filled with the names that the tokens stand for. */
export function deidentifyRows(
  rows: readonly object[],
  personal: Readonly<Record<string, PersonalMark>>,
  salt: string,
  tokens: Map<string, string>,
): Record<string, unknown>[] {
  return rows.map((row) => {
    const kept: Record<string, unknown> = { ...(row as Record<string, unknown>) };
    for (const [field, mark] of Object.entries(personal)) {
      const value = kept[field];
      const isThere = value !== undefined && value !== null;
      if (mark === 'identity') delete kept[field];
      else if (isThere && mark === 'redact') kept[field] = REDACTED;
      else if (isThere) {
        const name = String(value).trim();
        const token = deidToken(name.toLowerCase().replace(/\s+/g, ' '), salt);
        if (!tokens.has(token)) tokens.set(token, name);
        kept[field] = token;
      }
    }
    delete kept.submitterUserId;
    delete kept.submitterCookieId;
    return kept;
  });
}

function deidToken(nameKey: string, salt: string): string {
  return `P-${createHmac('sha256', salt).update(nameKey).digest('hex').slice(0, 12)}`;
}
