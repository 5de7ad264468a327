// The program can be started with a page or folder of the workspace: `npm start -- ~/Lumivex/Notes/Plan.html`.
import { isAbsolute, relative, resolve, sep } from 'node:path';

export const LOCAL_HOME = '/app/~local/';

/** The address in the app at which the window begins: the workspace itself for anything outside it. */
export function openedPageAddress(root: string, argument: string | undefined, from = process.cwd()): string {
  if (!argument || /^[a-z][a-z\d+.-]+:/i.test(argument)) return LOCAL_HOME;
  const place = relative(root, resolve(from, argument));
  const isOutside = place === '..' || place.startsWith(`..${sep}`) || isAbsolute(place);
  return isOutside ? LOCAL_HOME : LOCAL_HOME + place.split(sep).map(encodeURIComponent).join('/');
}
