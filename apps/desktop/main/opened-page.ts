// The program can be started with a page or folder of the workspace: `npm start -- ~/Lumivex/Notes/Plan.html`.
import { isAbsolute, relative, resolve, sep } from 'node:path';

export const LOCAL_HOME = '/app/~local/';

/** How another start hands over what it was given: a path of this computer holds from any folder. */
export function handedOver(argument: string | undefined, from = process.cwd()): string | undefined {
  return argument && !isAddress(argument) ? resolve(from, argument) : argument;
}

/** An address of the web or of the app, not a place on this computer. */
export function isAddress(argument: string): boolean {
  return /^[a-z][a-z\d+.-]+:/i.test(argument);
}

/** The address in the app at which the window begins: the workspace itself for anything outside it. */
export function openedPageAddress(root: string, argument: string | undefined, from = process.cwd()): string {
  if (!argument || isAddress(argument) || isOutside(root, argument, from)) return LOCAL_HOME;
  const place = relative(root, resolve(from, argument));
  return LOCAL_HOME + place.split(sep).map(encodeURIComponent).join('/');
}

/** Whether it names a place on this computer that the workspace doesn't hold. */
export function isOutside(root: string, argument: string | undefined, from = process.cwd()): boolean {
  if (!argument || isAddress(argument)) return false;
  const place = relative(root, resolve(from, argument));
  return place === '..' || place.startsWith(`..${sep}`) || isAbsolute(place);
}
