// The address under which other people open what this window shows.
import { branding } from '../account/branding.ts';
import { isElectron } from '../host/host.ts';

/** For a path of the app. The desktop program's own address means nothing elsewhere. */
export function linkForOthers(path: string): string {
  return (isElectron() ? `https://${branding().domain}` : location.origin) + path;
}
