// Names the kind of fault behind an error report of a page.

/** A dotted name such as "js.type.null" or "resource.404.img"; "unknown" when nothing is recognised. */
export function classifyError(kind?: string | null, message?: string | null, source?: string | null): string {
  const what = (kind ?? '').toLowerCase().trim();
  const said = (message ?? '').toLowerCase();
  const has = (...phrases: string[]): boolean => phrases.some((phrase) => said.includes(phrase));
  // A variable may be called "timeoutId".
  const named =
    /(?<!\w)(['"`])[^'"`]*\1|[\w$.]+(?= is not (?:defined|a function))|(?<=variable: |property )\S+/g;
  const tellsOfTimeOut = /timed?[\s_-]?out/.test(said.replace(named, ''));

  if (
    ['resource', 'response-error', 'network-error'].includes(what) ||
    has('failed to load resource', 'net::err') ||
    /err_(?:name_not_resolved|connection|aborted|file_not_found)/.test(said)
  ) {
    return tellsOfTimeOut ? 'network.timeout' : `resource.404.${assetTypeOf(source || said)}`;
  }
  if (tellsOfTimeOut) return 'network.timeout';
  if (
    ['broken-link', 'dead-anchor', 'dead-control'].includes(what) ||
    has('missing fragment', 'dead anchor') ||
    /broken[\s-]?link/.test(said) ||
    holdsInOrder(said, 'fragment', 'not found')
  ) {
    return 'link.broken-fragment';
  }
  if (what === 'unhandledrejection' || has('unhandled rejection', 'unhandled promise rejection')) {
    return 'rejection.unhandled';
  }
  if (has('syntaxerror')) {
    if (has('unexpected identifier', 'unterminated string', 'invalid or unexpected token')) {
      return 'js.syntax.apostrophe';
    }
    return has('unexpected token', 'unexpected end of input', 'missing ) after', 'expected')
      ? 'js.syntax.unexpected-token'
      : 'js.syntax.other';
  }
  // Firefox says "can't access lexical declaration".
  if (/can(?:no|')t access .*before initialization/.test(said)) return 'js.reference.tdz';
  if (
    has(
      'referenceerror',
      'is not defined',
      "can't find variable",
      'cant find variable',
      'can not find variable',
    )
  ) {
    return 'js.reference.undefined';
  }
  if (
    /cannot (?:read|set) propert(?:y|ies) (?:\S+ )?of (?:null|undefined)/.test(said) ||
    has('null is not an object', 'undefined is not an object')
  ) {
    return 'js.type.null';
  }
  if (has('typeerror')) return 'js.type.other';
  return ['console-error', 'page-error', 'error'].includes(what) ? 'js.error.other' : 'unknown';
}

/** What kind of file an address or a message is about. */
export function assetTypeOf(text: string): 'img' | 'script' | 'css' | 'other' {
  const lower = text.toLowerCase();
  if (/\.(?:png|jpe?g|gif|svg|webp|avif|bmp|ico)\b|\bimage\b|\bimg\b/.test(lower)) return 'img';
  if (/\.[mc]?js\b|\bscript\b/.test(lower)) return 'script';
  return /\bcss\b|stylesheet/.test(lower) ? 'css' : 'other';
}

/** With something between the two. */
function holdsInOrder(text: string, first: string, then: string): boolean {
  const at = text.indexOf(first);
  return at >= 0 && text.lastIndexOf(then) > at + first.length;
}
