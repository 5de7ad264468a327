// Stands in for a language model: it reads what a real one would be told, and writes replies in the form that was asked
// for, slowly enough to be watched. On the word "broken" it writes as models do on a bad day.
import { PAGE_EDIT_PROMPT } from '#shared/page/making/page-edit-job.ts';
import { CLOSE, MID, OPEN } from '#shared/page/patch/patch-reply.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import type { Generate, ModelAsk } from '../../desktop/main/device-ai/drivers/driven-job.ts';
import { MEND_PROMPT } from '../../desktop/main/device-ai/drivers/element-create.ts';
import { FIGURE_PROMPT, MARKUP_PROMPT } from '../../desktop/main/page-writing/elements/device-request.ts';
import type { AiPace } from './ai-routes.ts';
import { block, reworded, summaryAdded } from './sample-replies.ts';
import {
  drawnFigure,
  mendedScripts,
  scriptedElement,
  writtenBlock,
  writtenSimulation,
} from './scripted-elements.ts';

const PIECES = 40;

export function scriptedModel(pace: AiPace): Generate {
  return async (ask) => {
    const text = replyTo(ask);
    const request = {
      callId: ask.prompt,
      messages: [{ role: 'user' as const, content: ask.user }],
      context: {},
    };
    const piece = Math.max(1, Math.ceil(text.length / PIECES));
    for (let at = 0; at < text.length; at += piece) {
      await pace(at / text.length, request);
      ask.signal.throwIfAborted();
      ask.onText?.(text.slice(0, at + piece));
    }
    return text;
  };
}

function replyTo(ask: ModelAsk): string {
  const { prompt, user, vars } = ask;
  if (prompt === PAGE_EDIT_PROMPT) return pageEdit(ask);
  if (prompt === MEND_PROMPT) return mendedScripts(user);
  const wish = within(user, 'request');
  if (/broken/i.test(wish)) return 'I am sorry, I can’t make this element. {"title": "';
  const id = String(vars.elementId);
  if (prompt === MARKUP_PROMPT) return vars.simulation ? writtenSimulation(id) : writtenBlock(id);
  return prompt === FIGURE_PROMPT
    ? drawnFigure(id)
    : (scriptedElement(prompt.replace(/^element\//, ''), wish) ?? '');
}

function pageEdit({ user, vars }: ModelAsk): string {
  const wish = within(user, 'request');
  if (vars.words) {
    const words = /\[\[([\s\S]*?)\]\]/.exec(user)?.[1] ?? '';
    return /broken/i.test(wish) ? '' : reworded(`<p>${words}</p>`, wish).slice(3, -4);
  }
  const page = within(user, 'page');
  const broken = /broken(?: (\w+))?/i.exec(wish);
  if (broken) return (BROKEN[broken[1] ?? ''] ?? BROKEN.quote!)(page);
  if (/\bsummar/i.test(wish)) return summaryAdded(page);
  const parts = vars.selection ? page.split('\n⋯\n') : [firstElement(page)];
  return valueChanged(page, wish) ?? parts.map((part) => block(part, reworded(part, wish))).join('\n');
}

/** "Set the tents to 1300": the first number in the row that the request names. */
function valueChanged(page: string, wish: string): string | undefined {
  const value = /\bto ([\d.,]*\d)/i.exec(wish)?.[1];
  if (!value) return undefined;
  for (const [row] of page.matchAll(/<tr\b[^>]*>(?:(?!<\/tr>)[\s\S])*<\/tr>/g)) {
    const name = /<t[dh]\b[^>]*>([^<]+)<\/t[dh]>/.exec(row)?.[1]?.trim();
    if (!name || !wish.toLowerCase().includes(name.toLowerCase())) continue;
    const changed = row.replace(
      /(<td\b(?:(?!formula)[^>])*>)[^<\d]*[\d.,]+[^<]*(?=<\/td>)/,
      `$1${escapeHtml(value)}`,
    );
    if (changed !== row) return block(row, changed);
  }
  return undefined;
}

/** Replies that must not reach a page, by the word after "broken". */
const BROKEN: Record<string, (page: string) => string> = {
  quote: () => `Here is the new text.\n${block('<p>No such words on this page</p>', '<p>New words</p>')}`,
  cut: (page) => `<!doctype html>\n<html>\n<body>\n${page.slice(0, page.length / 2)}`,
  marker: (page) => [OPEN, firstElement(page), MID, '<p>New words</p>', OPEN, MID, CLOSE].join('\n'),
  tag: (page) => block(firstElement(page), `<div>${firstElement(page)}`),
  comment: (page) => block(firstElement(page), `<!-- ${firstElement(page)}`),
  script: (page) => block(firstElement(page), `${firstElement(page)}<script>document.body.remove(</script>`),
  prose: () => 'I have made the changes that you asked for. Let me know if you need anything else!',
  silence: () => '',
};

/** The first heading, else the first paragraph. One without an end is passed over, and not looked for in all that follows. */
export function firstElement(page: string): string {
  const [element = page] =
    /<(h[1-6])\b[^<>]*>(?:(?!<h[1-6]\b)[\s\S])*?<\/\1>/.exec(page) ??
    /<p\b[^<>]*>(?:(?!<p\b)[\s\S])*?<\/p>/.exec(page) ??
    [];
  return element;
}

function within(user: string, name: string): string {
  return new RegExp(`<${name}\\b[^>]*>\\n([\\s\\S]*)\\n</${name}>`).exec(user)?.[1] ?? '';
}
