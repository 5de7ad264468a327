// The code of a link, as it goes into the path of a request.
import { decoded } from '#shared/text/decoded.ts';

/** An empty text when there is none. "." and ".." would lead the request to another place of the service. */
export function gateToken(text: string | null | undefined): string {
  const token = text?.trim() ?? '';
  return token === '.' || token === '..' ? '' : token;
}

/** The one that follows the first word of an address: "AbC" in "/s/AbC". */
export function tokenInPath(pathname: string): string {
  return gateToken(decoded(pathname.split('/')[2] ?? ''));
}
