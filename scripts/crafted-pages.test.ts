// Whoever sends a page or a text decides what stands in it: none is to hold a window, or the service, for as long as they like.
import { expect, test } from 'vitest';
import { findLocalSiblingRefs } from '../apps/desktop/app/drive/files/sibling-refs.ts';
import { presentedSlideNumber } from '../apps/desktop/app/editor/preview/presented-slide.ts';
import { isAiGenPlaceholder } from '../apps/desktop/app/shell/open-page/saving/generated-content.ts';
import { htmlToNotation } from '../apps/desktop/main/chat/tools/page-notation.ts';
import { cleanReading } from '../apps/desktop/main/page-writing/intelligence/page-reading.ts';
import { inlineEditFrame } from '../apps/desktop/main/page-writing/page-edit/edit-frame.ts';
import { translated } from '../apps/service/ai/doc-tools/word-list.ts';
import { nameFor, suggestionsFor } from '../apps/service/ai/page-intelligence/suggestions.ts';
import { reworded, summaryAdded } from '../apps/service/ai/sample-replies.ts';
import { firstElement } from '../apps/service/ai/scripted-model.ts';
import { scriptedReply } from '../apps/service/chat/scripted-reply.ts';
import { keyOf, recordIn } from '../apps/service/motion/explainer-record.ts';
import type { DeviceTurn } from '../shared/chat/device-turn.ts';
import { PAGE_INTEL_JOB_IDS } from '../shared/documents/intelligence/items.ts';
import { tidyPath } from '../shared/files/drive-path.ts';
import { fileNameFrom } from '../shared/files/file-name-from.ts';
import { CSS_ADDRESS } from '../shared/page/css-address.ts';
import { STREAMING_BANNER_ATTR } from '../shared/page/hygiene/streaming-banner.ts';
import { mergeMarkup } from '../shared/text/markup-merge.ts';

const LENGTH = 200_000;
const MOST_MS = 1000;

const styles = (css: string) => css.replace(CSS_ADDRESS, '');
const siblings = (page: string) => findLocalSiblingRefs(page, 'index.html');
const BANNER = `<body><div ${STREAMING_BANNER_ATTR}></div>`;
const RECORD = '<script type="application/json" data-lxm-data>';
const ROOT = '<main data-lxm-root>';
const unfinished = (page: string) => isAiGenPlaceholder(page);
const slides = (page: string) => presentedSlideNumber(page, 1);
const edit = (page: string) => inlineEditFrame(page, { prompt: 'Shorter' }, { layout: 'doc@v1', schema: null });
const said = (content: string) => {
  const turn = { history: [{ role: 'user', content }], vars: {}, making: '', tools: [] };
  void scriptedReply(turn as unknown as DeviceTurn, async () => '');
};
const together = (page: string) => mergeMarkup('<p>a</p>', `<p>a</p>${page}`, '<p>b</p>');
function proposals(text: string): void {
  const reading = cleanReading({ title: text, text });
  nameFor(reading, '.html');
  for (const job of PAGE_INTEL_JOB_IDS) suggestionsFor(job, reading);
}

test.each<[what: string, read: (text: string) => unknown, begins: string, goesOn: string[]]>([
  ['styles', styles, '', ['url("', `url("url('`]],
  ['styles with one address', styles, 'url(', [' ', 'a', '"']],
  ['styles with an address in quotes', styles, 'url("a"', [' ', '\\"']],
  ['a page that is uploaded', siblings, '', ['url(&quot;', '<a href="', 'url(']],
  [
    'a page that Vyr searches',
    htmlToNotation,
    '',
    ['<h1', '<li', '<title', '<p ', '<td', '<td> ', '</td', ' ', '<br>'],
  ],
  ['a page that Vyr changes', edit, '', ['<section', '<svg>', '<script>', '<section data-lx-played>']],
  ['played blocks that Vyr changes', edit, '<section data-lx-played>', ['<style', '<script></script>']],
  ['a deck that is presented', slides, '', ['<a ', '<a data-lumivex-slide ', '<a x="']],
  ['a page that says it is still being written', unfinished, BANNER, ['<div ', '<script>', '<!--', '<']],
  ['a page in another language', (text) => translated(text, 'de'), '', ['<', '<a ']],
  ['a page in which two write at once', together, '', ['<', '<!--', '<a ']],
  ['a message in the chat', said, '', ['<a ', 'which ', '<file name="', 'about a ']],
  ['words that are to be shorter', (text) => reworded(text, 'shorter'), '<p>', ['a', ' ', 'a, ', '<p>a']],
  ['a page of which one part is changed', firstElement, '', ['<p>', '<h1>', '<h1 ', '</p>']],
  ['a page that is to have a summary', summaryAdded, '<h1></h1>', ['<p>', '<p>a</p>', '<h1>', '<p']],
  ['an explainer', (page) => [recordIn(page), keyOf(page)], '<i data-lxm-root>', ['<main ', RECORD, ROOT]],
  ['a path', tidyPath, 'a', ['/', '/a', ' ']],
  ['what becomes a name', fileNameFrom, '', ['x', ' ', ' :', '😀']],
  ['a page that is read for proposals', proposals, '', ['x', ' ', '#', '. ', 'the fee of ', '1,']],
])('%s: 200 KB of it take less than a second, whatever they are', (_, read, begins, goesOn) => {
  const times = goesOn.map((piece) => {
    const text = `${begins}${piece.repeat(LENGTH / piece.length)}x`;
    const began = performance.now();
    read(text);
    return [piece, performance.now() - began < MOST_MS];
  });
  expect(times).toEqual(goesOn.map((piece) => [piece, true]));
});
