// The address under which the teammate's screen stands.

export const TEAMMATE_PATH = '/teammate';

export function isTeammateAddress(pathname = location.pathname): boolean {
  return pathname.replace(/\/+$/, '') === TEAMMATE_PATH;
}
