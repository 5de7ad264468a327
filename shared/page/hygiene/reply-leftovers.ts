// Takes out of a page what the reply that wrote it left behind. Each of these does one thing and gives back any text
// in which there is nothing to do.
import { STREAMING_BANNER_ATTR } from './streaming-banner.ts';
import { withoutElements } from './without-elements.ts';

/** The line that begins the test plan which a reply may append after the page. */
const TEST_PLAN = /^[ \t]*={2,}[ \t]*TEST PLAN[ \t]*={2,}/gim;

/** Without the test plan after the page. What follows the plan stays. */
export function stripTestPlanBlock(reply: string | null | undefined): string {
  const text = reply ?? '';
  const marker = [...text.matchAll(TEST_PLAN)].at(-1);
  if (!marker) return text;
  const before = text.slice(0, marker.index);
  const after = text.slice(marker.index + marker[0].length);
  // Another file of the reply: the marker was a part of this one.
  if (/={2,}\s*FILE\s*:/i.test(after)) return text;
  const plan = after.slice(/^[ \t]*\r?\n?```\w*[ \t]*\r?\n?/.exec(after)?.[0].length ?? 0);
  const [start, end] = [plan.indexOf('{'), plan.lastIndexOf('}')];
  if (start !== -1 && end > start && isPlan(plan.slice(start, end + 1))) {
    const rest = plan
      .slice(end + 1)
      .replace(/^[ \t]*\r?\n?```[ \t]*\r?\n?/, '')
      .trimStart();
    return before.trimEnd() + (rest && `\n${rest}`);
  }
  return /<\/html/i.test(after) ? text : before;
}

/** Without stylesheet links that point to script files. */
export function stripInvalidStylesheetLinks(html: string): string {
  if (!html?.includes('<link')) return html;
  return withoutElements(html, ({ name, attribute }) => {
    const path = attribute('href')?.split(/[?#]/, 1)[0] ?? '';
    return name === 'link' && /stylesheet/i.test(attribute('rel') ?? '') && /\.m?js$/i.test(path);
  }).html;
}

/** Cuts off a script that begins near the end of the text and never ends. */
export function stripUnterminatedTrailingScript(html: string | null | undefined): {
  html: string;
  stripped: boolean;
} {
  const text = html ?? '';
  const start = [...text.matchAll(/<script\b/gi)].at(-1)?.index ?? -1;
  const stripped = start !== -1 && !/<\/script/i.test(text.slice(start));
  return { html: stripped ? text.slice(0, start) : text, stripped };
}

/** The page without such a script, so that what has arrived of it can be opened. */
export function neutralizeUnterminatedTrailingScript(html: string): string {
  return stripUnterminatedTrailingScript(html).html;
}

export function stripAiStreamingBanner(html: string): string {
  if (!html?.includes(STREAMING_BANNER_ATTR)) return html;
  return withoutElements(html, ({ attribute }) => attribute(STREAMING_BANNER_ATTR) !== null).html;
}

function isPlan(text: string): boolean {
  try {
    return Array.isArray((JSON.parse(text) as { plans?: unknown } | null)?.plans);
  } catch {
    return false;
  }
}
