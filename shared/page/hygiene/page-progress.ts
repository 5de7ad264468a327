// How far a page is that is still being written: whether there is something to show yet. The text is tested as it
// stands, without a parser, many times a second.

/** Whether the body holds nothing that a reader would see. */
export function htmlBodyIsContentless(html: string | null | undefined): boolean {
  if (!html) return true;
  const inner =
    /<body(?:\s[^>]*)?>([\s\S]*?)<\/body/i.exec(html)?.[1] ??
    html.replace(/<head(?:\s[^>]*)?>[\s\S]*?<\/head\s*>/i, '');
  const shown = inner
    .replace(/<(style|script|template|noscript)(?:\s[^>]*)?>[\s\S]*?<\/\1\s*>/gi, '')
    .replace(/<!--[\s\S]*?-->/g, '');
  if (/<(?!w?br[\s/>])[a-z][^>]*>/i.test(shown)) return false;
  return (
    shown
      .replace(/<[^>]*>/g, '')
      .replace(/&[a-z0-9#]+;/gi, ' ')
      .trim() === ''
  );
}

/** Whether the page as it has arrived so far can be shown: its styles are there, and something in its body. */
export function progressiveFrameWritable(html: string): boolean {
  const head = headOf(html);
  if (head === null || !isStyled(head)) return false;
  const rest = html.slice(head.length);
  const start = /<body(?:\s[^>]*)?>/i.exec(rest);
  if (!start) return false;
  const [soFar = ''] = rest.slice(start.index + start[0].length).split(/<\/body/i, 1);
  const lastTag = soFar.lastIndexOf('<');
  const finished = lastTag !== -1 && !soFar.includes('>', lastTag) ? soFar.slice(0, lastTag) : soFar;
  return !htmlBodyIsContentless(`<body>${finished}</body>`);
}

function headOf(html: string): string | null {
  const end = html.search(/<\/head/i);
  return end === -1 ? null : html.slice(0, end);
}

function isStyled(head: string): boolean {
  return /<style[\s>]/i.test(head) || /<link\s[^>]*stylesheet/i.test(head);
}
