// The times at which somebody may want to send a file later.

export interface LaterChoice {
  kind: 'tonight' | 'tomorrow' | 'monday';
  at: number;
}

/** `expiresAt`: when the ask is over. The times are the person's own. */
export function laterChoices(now: Date, expiresAt: number): LaterChoice[] {
  const at = (days: number, hour: number) =>
    new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, hour).getTime();
  const toMonday = (8 - now.getDay()) % 7 || 7;
  const choices: LaterChoice[] = [{ kind: 'tomorrow', at: at(1, 9) }];
  if (now.getHours() < 17) choices.unshift({ kind: 'tonight', at: at(0, 18) });
  if (toMonday > 1) choices.push({ kind: 'monday', at: at(toMonday, 9) });
  return choices.filter((choice) => !laterRefusal(choice.at, now.getTime(), expiresAt));
}

/** Why nothing can be sent at that time; null when it can. */
export function laterRefusal(at: number, now: number, expiresAt: number): string | null {
  if (!Number.isFinite(at)) return 'not a time';
  if (at <= now) return 'that time has passed';
  return at >= expiresAt ? 'the ask is over by then' : null;
}
