import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { REQUEST_PREFIX } from '#shared/responses/analysis-runs.ts';
import { analysisGroundingSection } from './grounding.ts';
import { relTime, runShortName } from './run-name.ts';
import { fileNameIn } from './runs.ts';

const t = (key: string) => key;

test.each([
  ['What was hard? And what was not?', 'What was hard?'],
  [`${REQUEST_PREFIX}Say  it\nshort. Then more.`, 'Say it short.'],
  ['one two three four five six seven eight nine ten eleven twelve', 'one two three four five six seven'],
  ['Understanding misconceptions concerning photosynthesis', 'Understanding misconceptions concerning photos…'],
  ['   ', 'publish.untitledRun'],
])('a run that was asked for with %j is called %j', (prompt, name) => {
  expect(runShortName('general', prompt, t)).toBe(name);
});

test('the choice of a preset names a run before its words do', () => {
  expect(runShortName('growth', 'Anything.', t, 'Summary')).toBe('publish.presetPerRespondent');
  expect(runShortName('general', 'Anything.', t, ' Summary ')).toBe('Summary');
});

beforeEach(() => void vi.useFakeTimers({ now: Date.parse('2026-03-02T12:00:00Z') }));
afterEach(() => void vi.useRealTimers());

test.each([
  [-500, 'publish.justNow'],
  [59, 'publish.justNow'],
  [89, '1m ago'],
  [90, '2m ago'],
  [3600 * 1.4, '1h ago'],
  [3600 * 30, '1d ago'],
])('%i seconds ago reads %j', (seconds, words) => {
  expect(relTime(new Date(Date.now() - seconds * 1000).toISOString(), t)).toBe(words);
});

test('a time that can’t be read says nothing', () => {
  expect(relTime('soon', t)).toBe('');
});

const files = [
  { name: 'Ann.md', markdown: '# Ann\n' },
  { name: 'Leo.md', markdown: ' ' },
  { name: 'Mia.md', markdown: '# Mia\n```findings\n{}\n```' },
];

test.each([
  [{ markdown: ' Whole ', files: files.slice(0, 1) }, "## Teacher's AI analysis of the responses\nWhole"],
  [{ markdown: '', files }, /3 PER-PERSON reports .*\n.*blended summary\.\n\n# Ann\n\n---\n\n# Mia$/],
  [{ markdown: 'Whole', files }, /PER-PERSON reports .*\n.*\n\nWhole$/],
  [{ files: [] }, /^$/],
])('new pages are built on %j', (run, grounding) => {
  expect(analysisGroundingSection(run)).toMatch(grounding);
});

test.each([
  [`attachment; filename="Life.pdf"; filename*=UTF-8''Life%20on`, 'Life.pdf'],
  [`attachment; FileName*=utf-8''Caf%C3%A9.pdf`, 'Café.pdf'],
  ['attachment; filename="100%.pdf"', '100%.pdf'],
  ['attachment', 'analysis.docx'],
  [null, 'analysis.docx'],
])('a download with the header %j is saved as %j', (header, name) => {
  expect(fileNameIn(header, 'docx')).toBe(name);
});
