// A page without what only its writing tells apart: white space between elements, quotes, how an address is spelled.
import { LXCOPY_SCHEME, rewriteAddresses } from '#shared/crypto/share/package-addresses.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { parsePage, writtenPage } from '../page-writing/source/page-tree.ts';
import { sha256Of } from './pack-item.ts';

/** Pages may be written apart, and still be the same. */
export function isSameFile(path: string, one: Uint8Array, other: Uint8Array): boolean {
  if (!isHtmlName(path)) return sha256Of(one) === sha256Of(other);
  const [here, there] = [one, other].map((bytes) => plainPage(new TextDecoder().decode(bytes)));
  return here === there;
}

function plainPage(html: string): string {
  return writtenPage(parsePage(rewriteAddresses(html, plainAddress)))
    .replace(/<meta charset=[^>]*>/i, '')
    .replace(/\s+/g, ' ')
    .replaceAll('> <', '><');
}

function plainAddress(written: string): string {
  const address = written.startsWith(LXCOPY_SCHEME) ? written.slice(LXCOPY_SCHEME.length) : written;
  try {
    return decodeURIComponent(address.replaceAll('&amp;', '&'));
  } catch {
    return address;
  }
}
