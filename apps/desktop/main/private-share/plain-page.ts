// A page without what only its writing tells apart: white space between elements, quotes, how an address is spelled.
import { LXCOPY_SCHEME, rewriteAddresses } from '#shared/crypto/share/package-addresses.ts';
import { parsePage, writtenPage } from '../page-writing/source/page-tree.ts';

export function plainPage(html: string): string {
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
