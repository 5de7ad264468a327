// The teammate's screen alone, without the app around it: for phones, and for whoever is handed over from elsewhere.

export const TEAMMATE_WEB_GO = '/tiravel';

export function isTeammateAlone({ pathname }: Pick<Location, 'pathname'> = location): boolean {
  return pathname.replace(/\/+$/, '') === TEAMMATE_WEB_GO;
}
