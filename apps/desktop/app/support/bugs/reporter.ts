// Who sends a report, as support will read it.

export interface ReporterIdentity {
  name: string;
  handle: string;
  email: string;
}

/** From an account's record, whichever of its fields there are. */
export function deriveReporterIdentity(account: unknown): ReporterIdentity {
  const fields = Object(account) as Record<string, unknown>;
  const text = (field: string): string => (typeof fields[field] === 'string' ? fields[field].trim() : '');
  const email = text('email');
  return {
    name: `${text('firstName')} ${text('lastName')}`.trim() || text('displayName') || email,
    handle: text('displayName') || text('handle') || text('username'),
    email,
  };
}
