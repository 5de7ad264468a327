// What the stand-in for an AI answers: a page made from the words of the request, or a small change to what it was
// shown, each in the form that the real replies have.
import { readFileSync } from 'node:fs';
import { parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import { blankDocumentHtml } from '#shared/page/format/blank-document.ts';
import { CLOSE, MID, OPEN } from '#shared/page/patch/patch-reply.ts';
import { type AiRequest, type GenTarget, OUTLINE_ONLY } from '#shared/service/generation.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { formatIn } from './generation-runs.ts';
import { type SamplePage, sampleSite } from './sample-site.ts';
import { scriptedCohort } from './scripted-cohort.ts';

export interface SampleReply {
  text: string;
  /** How many characters come at once, where that isn't a few words. */
  piece?: number;
  /** The page that the reply makes, when it makes one. */
  page?: string;
  /** The pages that come with it. */
  others?: SamplePage[];
  /** All pages of a site. */
  site?: SamplePage[];
}

export function sampleReply(asked: AiRequest): SampleReply {
  const { callId, messages, context } = asked;
  const wish = context.originalPrompt ?? messages.at(-1)?.content ?? '';
  const { elements = [], pages = [], rangeHtml, editMode, genTarget } = context;
  if (callId === 'responses.cohort') {
    const text = scriptedCohort(wish);
    return { text, piece: Math.ceil(text.length / 40) };
  }
  if (callId === 'chat.element-edit') {
    return { text: `\`\`\`html\n${reworded(rangeHtml ?? elements[0]?.outerHTML ?? '', wish)}\n\`\`\`` };
  }
  if (callId === 'chat.multi-element-edit') {
    const edits = elements.map(({ cssSelector, outerHTML }) => ({
      selector: cssSelector,
      newHtml: reworded(outerHTML, wish),
    }));
    return { text: `\`\`\`json\n${JSON.stringify(edits, null, 2)}\n\`\`\`` };
  }
  if (callId === 'chat.file-create' || editMode === 'insert-page') {
    const format = formatIn(asked);
    if (format === 'webpage' && /\b(?:web ?)?site\b|\bpages\b/i.test(wish))
      return siteReply(sampleSite(folderOf(genTarget) ?? titleOf(wish)));
    const said = messages.at(-1)?.content ?? '';
    const written = withCollected(samplePage(wish, format), said);
    const page = said.includes(OUTLINE_ONLY) ? headingsOf(written) : written;
    return { text: `=== FILE: ${context.newFileName ?? 'index.html'} ===\n${page}`, page };
  }
  const patch = (html: string) => (editMode === 'fix-issues' ? guardedScripts(html) : summaryAdded(html));
  if (!genTarget) return { text: patch(pages[0]?.html ?? '') };
  if (wish.includes('AI analysis of the responses'))
    return { text: `=== FILE: Practice.html ===\n${samplePage('Practice for what was hard', '')}` };
  const patched = pages.flatMap(({ name, html }) =>
    patch(html) ? [`=== FILE: ${name} ===\n${patch(html)}`] : [],
  );
  return { text: patched.join('\n') };
}

export function siteReply(site: SamplePage[]): SampleReply {
  const [main, ...others] = site;
  const text = site.map(({ name, html }) => `=== FILE: ${name} ===\n${html}`).join('\n');
  return { text, page: main!.html, others, site };
}

/** The main page of a site, without the others and the way to them. */
export function mainPageAlone([main]: SamplePage[]): SampleReply {
  return siteReply([{ ...main!, html: main!.html.replace(/<nav\b[\s\S]*?<\/nav>\n/, '') }]);
}

/** A site is called after its folder: the request is for Vyr, not for visitors. */
function folderOf(target?: Partial<GenTarget>): string | undefined {
  const [, ...folders] = segmentsOf(target?.folderPath ?? parentOf(target?.filePath ?? ''));
  return folders.at(-1);
}

function titleOf(wish: string): string {
  const [sentence = ''] = wish.trim().split(/[.,](?:\s|$)|\n/, 1);
  const title =
    sentence.replace(/^(?:please )?(?:write|make|create|draft) (?:me )?/i, '').slice(0, 80) || 'A first draft';
  return title.replace(/^./u, (first) => first.toUpperCase());
}

function samplePage(wish: string, format: string): string {
  const name = titleOf(wish);
  const sample = SAMPLE_OF_FORMAT.get(format);
  if (sample) {
    const page = readFileSync(new URL(`${sample}/index.html`, import.meta.url), 'utf8');
    // A slide may show a figure as large as a title.
    return ['title', 'h1'].reduce(
      (text, tag) => text.replace(new RegExp(`(<${tag}\\b[^>]*>)[^<]*`), (_, open) => open + escapeHtml(name)),
      page,
    );
  }
  const content = `<h1>${escapeHtml(name)}</h1>\n${SAMPLE_SECTIONS}`;
  return blankDocumentHtml(name).replace(
    /(<section\b[^>]*>)[\s\S]*(<\/section>)/,
    (_, open, close) => `${open}\n${content}\n${close}`,
  );
}

/** With an empty place where words would be. */
function headingsOf(page: string): string {
  const empty = page.replace(/<(ul|ol|table)\b[\s\S]*?<\/\1>/g, '<p></p>');
  return empty.replace(/(<p\b[^>]*>)[\s\S]*?<\/p>/g, '$1<br></p>').replace(/(<p\b[^>]*><br><\/p>\s*)+/g, '$1');
}

/** What the request builds on stands below the first heading. */
function withCollected(page: string, asked: string): string {
  const data = /^Collected data \([^)]*\):\n([\s\S]*?)(?:\n\n|$)/m.exec(asked)?.[1];
  if (!data) return page;
  const rows = data.split('\n').map((row) => `<li>${escapeHtml(row)}</li>`);
  return page.replace('</h1>', () => `</h1>\n<ul>\n${rows.join('\n')}\n</ul>`);
}

const FAIR = '../workspaces/sample/harbour/Spring fair';

/** Anything but a document is one of the sample pages, or a template, under another name. */
const SAMPLE_OF_FORMAT = new Map([
  ['presentation', `${FAIR}/Pitch`],
  ['spreadsheet', `${FAIR}/Budget`],
  ['webpage', `${FAIR}/Opening hours`],
  ['form', '../../desktop/templates/sign-up/src'],
]);

const SAMPLE_SECTIONS = `<p>This draft gathers what is known so far, what has to be decided, and who takes the next step. Read it as a starting point: every line can be changed.</p>
<h2>What we want</h2>
<p>The aim is something that people understand at first sight and like to come back to. We begin small, ask early what they think, and keep what works.</p>
<ul>
<li>Say in one sentence who it is for and what they gain</li>
<li>Agree on a date, a budget and one person who decides</li>
<li>Try it with five people before anything is printed</li>
</ul>
<h2>Steps</h2>
<table>
<tbody>
<tr><th>When</th><th>What</th><th>Done when</th></tr>
<tr><td>Week 1</td><td>Collect ideas and numbers</td><td>Everybody has been heard</td></tr>
<tr><td>Week 2</td><td>Write the first version</td><td>It can be read in five minutes</td></tr>
<tr><td>Week 3</td><td>Try it and mend it</td><td>Nobody asks the same question twice</td></tr>
</tbody>
</table>
<h2>Still open</h2>
<p>Two things depend on others: the place and the money. Both should be settled by the end of the first week, so that the rest can be planned around them.</p>`;

/** The markup with other words in its last piece of text. */
export function reworded(html: string, wish: string): string {
  const last = [...html.matchAll(/(?<=>)[^<>]+(?=<)/g)].findLast(([text]) => /\S/.test(text));
  if (!last) return html;
  const [text] = last;
  const shorter = text.replace(/(?<=\w)(?:[.?!]\s|,| and | but ).*$/s, (cut) =>
    /^[?!]/.test(cut) ? cut[0]! : '.',
  );
  const longer = `${text.trimEnd()} We will go through the details together next week.`;
  const words = /short|brief|concise/i.test(wish)
    ? shorter
    : /capital|upper/i.test(wish)
      ? text.replace(/&\w+;|./g, (piece) => (piece.length > 1 ? piece : piece.toUpperCase()))
      : longer;
  return html.slice(0, last.index) + words + html.slice(last.index + text.length);
}

const SUMMARY = `<p><strong>In short:</strong> this page says what has been agreed and what comes next.</p>
<ul>
<li>What is settled stands first, with who looks after it</li>
<li>What is still open stands at the end</li>
<li>Changes are welcome until the next meeting</li>
</ul>`;

/** None reaches into the next one, however many have no end. */
const HEADING = /<(h[12]|p)\b[^<>]*>(?:(?!<(?:h[12]|p)\b).)*?<\/\1>/gs;

/** A block that puts a summary below the first heading; empty when there is no place for one. */
export function summaryAdded(html: string): string {
  const headings = new Set(Array.from(html.matchAll(HEADING), ([found]) => found));
  const heading = [...headings].find((found) => html.split(found).length === 2);
  return heading ? block(heading, `${heading}\n${SUMMARY}`) : '';
}

/** Whatever fails in the page's own scripts no longer stops them loudly. */
function guardedScripts(html: string): string {
  const scripts = [...html.matchAll(/<script>([\s\S]*?)<\/script>/g)];
  const guarded = (code = '') =>
    `<script>\ntry {\n${code.trim()}\n} catch (error) {\n  console.warn(error);\n}\n</script>`;
  return scripts.map(([script, code]) => block(script, guarded(code))).join('\n');
}

export function block(search: string, replace: string): string {
  return [OPEN, search, MID, replace, CLOSE].join('\n');
}
