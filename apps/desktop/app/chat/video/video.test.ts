import { expect, test, vi } from 'vitest';
import type { NarrationMode, Storyboard } from '#shared/motion/video/storyboard.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { detectLocale, translate } from '../../core/words/translate.ts';
import { changesKept, flowOf, holdsOwnWords, moveFilmSources, putFlow, writeNarration } from './flow-state.ts';
import { filterCards, type GalleryCard, galleryCards } from './gallery-cards.ts';
import { lineOf, setNarration, withVoiceForWords } from './narration.ts';
import { videoErrorCode } from './slides-video-api.ts';
import { isUpload } from './sources.ts';
import { waveOf } from './wave.ts';

vi.mock('../../core/words/translate.ts', async (original) => ({
  ...(await original<typeof import('../../core/words/translate.ts')>()),
  detectLocale: vi.fn(() => 'en'),
}));

test('the same words look the same', () => {
  expect(waveOf('abc', 16)).toEqual([
    ...[0.7, 0.6, 0.62, 0.74, 0.14, 0.3, 0.41, 0.82, 0.85, 0.35, 0.14, 0.65, 0.84, 0.99, 0.96, 0.38],
  ]);
  expect(waveOf('')).toHaveLength(48);
});

const BOARD: Storyboard = {
  version: 1,
  title: '',
  lang: 'en',
  sources: [],
  voice: { role: 'woman', lang: 'en' },
  scenes: [
    {
      id: 'a',
      sourceId: 's1',
      include: true,
      motion: 'none',
      visual: { kind: 'image' },
      narration: { mode: 'draft', text: 'Now' },
    },
  ],
};

test.each<[NarrationMode, object, string]>([
  ['silent', { notes: 'N', text: 'T' }, ''],
  ['notes', { notes: 'N' }, 'N'],
  ['notes', {}, ''],
  ['draft', { draft: 'D' }, 'D'],
  ['draft', { text: 'T' }, 'Now'],
  ['own', { text: 'T' }, 'T'],
  ['own', {}, 'Now'],
])('a scene of mode %s with %j says %j', (mode, texts, text) => {
  expect(setNarration(BOARD, 'a', mode, texts).scenes[0]!.narration).toEqual({ mode, text });
  expect(setNarration(BOARD, 'b', mode, texts)).toBe(BOARD);
});

const GERMAN = 'Die Tafel ist am Montag und am Freitag offen, und wir freuen uns auf jeden, der mit uns hilft.';

test.each<[string, string, 'slide' | 'image', string, string]>([
  ['German words on an English deck', GERMAN, 'slide', 'en', 'de'],
  ['German words over photos', GERMAN, 'image', 'fr', 'de'],
  ['a few words on a deck', 'Willkommen!', 'slide', 'sv', 'sv'],
  ['a few words over photos', 'Willkommen!', 'image', 'fr', 'fr'],
])('%s have a voice for their language', (_, text, kind, locale, lang) => {
  vi.mocked(detectLocale).mockReturnValue(locale);
  const [scene] = BOARD.scenes;
  const visual = kind === 'slide' ? { kind, slide: 0 } : { kind };
  const out = {
    ...scene!,
    include: false,
    visual,
    narration: { mode: 'own' as const, text: 'the and of to in is '.repeat(20) },
  };
  const scenes = [{ ...out, include: true, narration: { mode: 'own' as const, text } }, out];
  const voice = { role: 'woman', lang: kind === 'slide' ? locale : 'en' };
  expect(withVoiceForWords({ ...BOARD, scenes, voice }).voice).toEqual({ role: 'woman', lang });
});

test('words that somebody wrote for a film count until it is being made', () => {
  putFlow('fair', { step: 'storyboard', storyboard: BOARD });
  const held = [holdsOwnWords()];
  writeNarration('fair', 'a', 'Come early.');
  held.push(holdsOwnWords());
  putFlow('fair', { brief: 'For parents', firstBrief: 'A film of our fair' });
  held.push(holdsOwnWords());
  putFlow('fair', { step: 'making', own: { a: 'Come early.' } });
  expect([...held, holdsOwnWords()]).toEqual([false, true, true, false]);
});

test.each([
  [' It costs 3.50 today! Come.', 'It costs 3.50 today!'],
  ['One\nline. Two', 'One\nline.'],
  ['港は九時に開く。 次', '港は九時に開く。'],
  ['a'.repeat(400), 'a'.repeat(280)],
  ['  ', ''],
])('of %j the first sentence is heard', (narration, line) => {
  expect(lineOf(narration)).toBe(line);
});

const t = (key: string) => translate('en', key);

test.each([
  ['w/Spring fair/Plan/index.html', 'slides', ['Plan', 'Spring fair', 'slides']],
  ['w/Spring fair/letter-to-ben.html', null, ['Letter to ben', 'Spring fair', undefined]],
  ['w/Boats/Knots/media/IMG_2041.png', null, ['Knots', 'Boats', 'image']],
  ['w/Boats/media/9f3ac21b.webp', null, ['Boats', '', 'image']],
  ['w/Boats/media/old-harbour.JPG', null, ['Old harbour', 'Boats › media', 'image']],
  ['w/img-1.png', null, ['Img 1', '', 'image']],
])('%s is shown by its name and place', (path, pageKind, expected) => {
  const [card] = galleryCards([{ path, name: 'x', pageKind }], t);
  expect([card!.name, card!.place, card!.kind]).toEqual(expected);
});

test('a picture without a thumbnail is shown itself', () => {
  const pages = [
    { path: 'w/a b/c#.png', name: 'c#.png' },
    { path: 'w/a.html', name: 'a.html' },
  ];
  expect(galleryCards(pages, t).map(({ thumb }) => thumb)).toEqual([
    '/api/v1/preview/w/a%20b/c%23.png',
    undefined,
  ]);
});

test('those that fit best come first, then the newest', () => {
  const card = (name: string, place: string, updatedAt: number): GalleryCard => ({
    path: name,
    name,
    place,
    updatedAt,
    kind: name === 'Café plan' ? 'doc' : 'page',
  });
  const cards = [
    card('Costs', 'Cafe › Plan', 9),
    card('The plan for a café', '', 1),
    card('A cafe, a plan', '', 2),
    card('Café plan', '', 0),
    card('Boats', '', 10),
  ];
  const found = (query: string, kind: 'all' | 'doc' = 'all') =>
    filterCards(cards, { query, kind }).map(({ name }) => name);
  expect(found(' cafe  PLAN ')).toEqual(['Café plan', 'A cafe, a plan', 'The plan for a café', 'Costs']);
  expect(found('')[0]).toBe('Boats');
  expect(found('', 'doc')).toEqual(['Café plan']);
});

test.each([
  [new ApiError(409, '', { code: 'video_busy' }), 'video_busy'],
  [{ body: { code: 7 }, data: { code: 'empty' } }, undefined],
  [{ data: { code: 'empty' }, code: 'NETWORK' }, 'empty'],
  [{ data: null, code: 'NETWORK' }, 'NETWORK'],
  [undefined, undefined],
])('%j is refused as %s', (failure, code) => {
  expect(videoErrorCode(failure)).toBe(code);
});

test('what lies in a conversation is brought like any other upload', () => {
  const paths = ['', 'upload:a', '~local/.lumivex/chats/a.png', '~local/a.png'];
  expect(paths.map((path) => isUpload({ path }))).toEqual([true, true, true, false]);
});

test('what was written for the scenes of a film stays when its page gets another place', () => {
  const boardOf = (path: string): Storyboard => ({
    ...BOARD,
    sources: [{ id: 's1', path, name: 'Tides', kind: 'deck' }],
  });
  const source = { key: 'w/Fair/Tides.html', path: 'w/Fair/Tides.html', name: 'Tides', kind: 'deck' } as const;
  putFlow('moved', {
    storyboard: boardOf(source.path),
    folderPath: 'w/Fair',
    sources: [{ ...source, status: 'ready' }],
  });
  writeNarration('moved', 'a', 'Come early.');
  moveFilmSources('w/Fair', 'w/Market');
  const flow = flowOf('moved')!;
  expect([flow.folderPath, flow.sources[0]!.path]).toEqual(['w/Market', 'w/Market/Tides.html']);
  const plan = { storyboard: boardOf('w/Market/Tides.html'), limits: { voices: ['woman'] }, notes: {} };
  expect(changesKept(flow, plan as never).own).toEqual({ a: 'Come early.' });
});
