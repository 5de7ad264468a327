// Asks for the name of a page that has none, and makes one of the answer.
import { unquoted, withoutLeadIn } from '#shared/page/model-talk.ts';
import { cutWhole } from '#shared/text/cut-whole.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { languageName, normalizeLocale } from '#shared/text/text-language.ts';
import type { ModelRequest, RequestOptions } from './job-request.ts';
import { kindWord } from './job-request.ts';
import { cleanReading } from './page-reading.ts';

export const NAME_MAX_CHARS = 60;
const CALL_ID = 'page-intelligence.name';
const NAME_WORD = 'name|title|titel|titre|nom|nome|nombre|título|titolo|名称|标题|название';
/** "Here is a name: „Sommerfest“". A title such as "Review: „Momo“" stays whole. */
const NAMED = new RegExp(
  String.raw`^(?=[^:：]*(?:${NAME_WORD}))[^"“”„«»「」『』《》:：]*[:：]\s*(?=["“„«「『《])`,
  'i',
);
const LABEL = new RegExp(String.raw`^(?:file\s+)?(?:${NAME_WORD})\s*[:：]\s*`, 'i');
/** Says nothing of the page. */
const NAMELESS =
  /^(?:(?:untitled|unnamed|new|no)\b ?)?(?:document|page|deck|presentation|spreadsheet|file|name|title|none|n\/a|unknown)?[\s\d]*$/i;

export function buildNameRequest(body: unknown, { prompt, route }: RequestOptions): ModelRequest {
  const { kind, locale, title, text } = cleanReading(body);
  const system = prompt('page-intelligence/name', {
    kind: kindWord(kind),
    locale,
    language: languageName(normalizeLocale(locale)),
    maxChars: String(NAME_MAX_CHARS),
  });
  return {
    callId: CALL_ID,
    route,
    system,
    messages: [{ role: 'user', content: `TITLE: ${title || '(none)'}\n\nOUTLINE:\n${text}` }],
    maxTokens: route.maxTokens,
    temperature: route.temperature,
  };
}

/** Nothing when the answer is no name. */
export function cleanPageName(answer: string): string | undefined {
  const [line = ''] = withoutLeadIn(answer).trim().split('\n');
  const said = line
    .replace(NAMED, '')
    .replace(LABEL, '')
    .replace(/^[#>*\-\s`]+|[*\s`]+$/g, '');
  let name = oneLine(
    unquoted(said)
      // One that has no other half.
      .replace(/^["“„«](?=[^"“”„«»]*$)/, '')
      .replace(/\.(?:html?|docx?|pptx?|pdf|md|txt)$/i, '')
      .replace(/[\\/:*?"<>|\p{Cc}]+/gu, ' '),
  )
    .replace(/^\.+/, '')
    .trim();
  if (name.length > NAME_MAX_CHARS) {
    name = cutWhole(name, NAME_MAX_CHARS);
    const space = name.lastIndexOf(' ');
    if (space > 20) name = name.slice(0, space);
  }
  name = name.replace(/[\s.,;:!?\-–—]+$/, '');
  return !name || NAMELESS.test(name) ? undefined : name;
}
