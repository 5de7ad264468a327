// Does a draft still hold something that the saved page lacks? What the editor, the service and the browser write
// differently each time does not count, nor does white space between tags; every word does.
import { referencesRead } from '#shared/page/dom/inert-markup.ts';

/** Where the web-analytics script that the service's network adds to pages comes from. */
const ANALYTICS_HOST = 'static.cloudflareinsights.com';

export function draftMeaningfullyDiffers(draftContent: string, serverContent: string): boolean {
  if (draftContent === serverContent) return false;
  if (!looksLikeHtml(draftContent) && !looksLikeHtml(serverContent)) return true;
  try {
    return normalizeHtmlForDraftCompare(draftContent) !== normalizeHtmlForDraftCompare(serverContent);
  } catch {
    return true;
  }
}

export function normalizeHtmlForDraftCompare(html: string): string {
  const authored = REMOVED.reduce((text, [what, by]) => text.replace(what, by ?? ''), html);
  return withoutSpareSpace(decodeCosmeticEntities(authored));
}

/** References that stand for a character become it. `&amp;`, `&lt;`, `&gt;` and `&quot;` keep markup escaped. */
export function decodeCosmeticEntities(text: string): string {
  return text.replace(/&(#\d+|#[xX][0-9a-fA-F]+|[A-Za-z][A-Za-z0-9]*);/g, (reference, body: string) => {
    if (/^(?:amp|lt|gt|quot)$/i.test(body)) return reference;
    return body.startsWith('#') ? (characterOf(body.slice(1)) ?? reference) : namedCharacter(reference);
  });
}

/** What is taken out of both texts, in this order, and what stands in its place when that is not nothing. */
const REMOVED: [RegExp, string?][] = [
  [/<div data-ai-streaming-banner[\s\S]*?<\/div>\s*/gi],
  [/(?<!\s)\s+data-(?:veskarune-id|[\w-]*ele-?id)\s*=\s*(?:"[^"]*"|'[^']*')/gi],
  [beaconScript()],
  [/<style\b[^>]*\bid="qz-comment-chrome-hidden"[^>]*>[\s\S]*?<\/style>/gi],
  [supportScript()],
  [/<script\b[^>]*\bdata-lx-ensured-boot\b[^>]*>[\s\S]*?<\/script>/gi],
  [/<script\b[^>]*\bdata-veska-?rune-submission\b[^>]*>[\s\S]*?<\/script>/gi],
  [/<meta\b[^>]*\bname\s*=\s*(["'])veska-?rune-page-id\1[^>]*>/gi],
  [/(?<!\s)\s+data-veska-?rune-auto-form\s*=\s*(?:"[^"]*"|'[^']*')/gi],
  [/(?<!\s)\s+nonce\s*=\s*(?:"[^"]*"|'[^']*')/gi],
  [/(\s[A-Za-z_:][\w:.-]*)=(?:""|'')/g, '$1'],
];

function looksLikeHtml(text: string): boolean {
  return /<\s*(?:html|body)[\s>]|<!doctype/i.test(text);
}

function beaconScript(): RegExp {
  const host = ANALYTICS_HOST.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
  const marks = [`\\bsrc="[^"]*${host}[^"]*"`, '\\bdata-cf-beacon\\b'];
  return new RegExp(`<script\\b[^>]*(?:${marks.join('|')})[^>]*>\\s*</script>`, 'gi');
}

/** The scripts that the service adds to pages with charts, forms and linked values. */
function supportScript(): RegExp {
  const vendored =
    '/static/vendor/(?:vue-reactivity\\.global|sanitize-url\\.global|udomdiff\\.min|chart-4\\.4\\.0\\.min)';
  const own = '/static/lx-(?:data-client|reactive-runtime)(?:\\.v\\d+)?(?:\\.min)?';
  return new RegExp(
    `<script\\b[^>]*\\bsrc\\s*=\\s*(["'])(?:${vendored}|${own})\\.js\\1[^>]*>\\s*</script>`,
    'gi',
  );
}

/** White space between tags goes, other runs become one space; where a reader sees each space, all of it stays. */
function withoutSpareSpace(html: string): string {
  const kept: string[] = [];
  return html
    .replace(/<(pre|textarea|listing)\b[^>]*>[\s\S]*?<\/\1\s*>/gi, (whole) => `<\uE000${kept.push(whole) - 1}>`)
    .replace(/>[ \t\n\f\r]+</g, '><')
    .replace(/[ \t\n\f\r]+/g, ' ')
    .trim()
    .replace(/<\uE000(\d+)>/g, (_, at: string) => kept[Number(at)] ?? '');
}

function characterOf(digits: string): string | null {
  const code = /^x/i.test(digits) ? Number.parseInt(digits.slice(1), 16) : Number.parseInt(digits, 10);
  const valid = code > 0 && code <= 0x10ffff && (code < 0xd800 || code > 0xdfff);
  return valid ? String.fromCodePoint(code) : null;
}

const named = new Map<string, string>();

/** The browser knows the standard's table of names. An unknown one stays as it is written. */
function namedCharacter(reference: string): string {
  const known = named.get(reference);
  if (known !== undefined) return known;
  const character = referencesRead(reference);
  named.set(reference, character);
  return character;
}
