// Finds where a page's tags really stand: not in comments, attribute values, scripts or styles.

/** Elements whose content is text up to their own closing tag, whatever it looks like. */
const HOLDS_TEXT = /^<(script|style|title|textarea)(?=[\s/>])/i;

/** The position of the first real opening tag of this name, or -1. */
export function findRealTag(html: string, name: string): number {
  const wanted = `<${name.toLowerCase()}`;
  if (!new RegExp(wanted, 'i').test(html)) return -1;
  for (let at = html.indexOf('<'); at >= 0; at = html.indexOf('<', at)) {
    if (html.startsWith('<!--', at)) {
      at = endOf(html, '-->', at + 2);
    } else if (!/[a-z!/]/i.test(html[at + 1] ?? '')) {
      at += 1;
    } else {
      if (isTag(html, at, wanted)) return at;
      const text = HOLDS_TEXT.exec(html.slice(at, at + 10))?.[1];
      at = tagEnd(html, at);
      if (text) at = closingTag(html, text, at);
    }
  }
  return -1;
}

/** Where the page's content begins: at its first opening tag other than "html" and "head", or at its end. */
export function contentStart(html: string): number {
  for (let at = html.indexOf('<'); at >= 0; at = html.indexOf('<', at)) {
    if (html.startsWith('<!--', at)) at = endOf(html, '-->', at + 2);
    else if (!/[a-z!/?]/i.test(html[at + 1] ?? '')) at += 1;
    else if (/^<(?:[!/?]|html[\s/>]|head[\s/>])/i.test(html.slice(at, at + 6))) at = tagEnd(html, at);
    else return at;
  }
  return html.length;
}

/** The position after the tag that opens at `at`: after its first ">" outside quotes. */
export function tagEnd(html: string, at: number): number {
  let quote = '';
  for (let i = at; i < html.length; i++) {
    const char = html[i]!;
    if (quote) {
      if (char === quote) quote = '';
    } else if (char === '>') return i + 1;
    else if (char === '"' || char === "'") quote = char;
  }
  return html.length;
}

/** Where each opening tag that holds this text begins and ends; a mention between tags doesn't count. */
export function* tagsHolding(html: string, text: string): Generator<{ start: number; end: number }> {
  for (let at = html.indexOf(text); at >= 0; at = html.indexOf(text, at)) {
    const start = html.lastIndexOf('<', at);
    const end = start < 0 ? 0 : tagEnd(html, start);
    if (end > at && /[a-z]/i.test(html[start + 1]!)) {
      yield { start, end };
      at = end;
    } else {
      at = html.indexOf('<', at);
      if (at < 0) return;
    }
  }
}

/** Where a page's content may begin: after its doctype, so that the page keeps the mode that the doctype asks for. */
export function afterDoctype(html: string): number {
  const start = /^(?:\uFEFF|\xEF\xBB\xBF)?/.exec(html)![0].length;
  let at = start;
  while (at < html.length) {
    if (/\s/.test(html[at]!)) at += 1;
    else if (html.startsWith('<!--', at)) at = endOf(html, '-->', at + 2);
    else return /^<!doctype/i.test(html.slice(at, at + 9)) ? tagEnd(html, at) : start;
  }
  return start;
}

function isTag(html: string, at: number, wanted: string): boolean {
  const end = at + wanted.length;
  return html.slice(at, end).toLowerCase() === wanted && (end === html.length || /[\s/>]/.test(html[end]!));
}

function closingTag(html: string, name: string, from: number): number {
  const closing = new RegExp(`</${name}(?=[\\s/>])`, 'gi');
  closing.lastIndex = from;
  return closing.exec(html)?.index ?? html.length;
}

function endOf(html: string, text: string, from: number): number {
  const at = html.indexOf(text, from);
  return at < 0 ? html.length : at + text.length;
}
