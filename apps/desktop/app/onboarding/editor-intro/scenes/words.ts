// What stands in the intro's scenes. The words of the editor's own menus and cards are its own.
import type { Translate } from '../../../core/words/translate.ts';
import { frameWord } from '../../scenes/frame-words.ts';
import { graphemes } from '../../scenes/typing.ts';
import type { IntroKind } from '../features.ts';

/** `n` pieces of a text that is parted by "|"; the last one stands for those that are missing. */
export function parts(t: Translate, key: string, n: number): string[] {
  const all = piecesOf(t(key));
  return Array.from({ length: n }, (_, place) => all[place] ?? all.at(-1) ?? '');
}

export interface Sentence {
  /** Stands there already. */
  pre: string;
  typed: string;
  /** What is suggested: the next word, and how it goes on. */
  word: string;
  rest: string;
}

/** The last word is typed before our eyes; where words aren't parted, the last two letters are. */
export function sentence(t: Translate, kind: IntroKind): Sentence {
  const [written = '', word, rest] = parts(t, `editorIntro.scene.${kind}.sentence`, 3);
  if (/\s/.test(written)) {
    const end = written.lastIndexOf(' ') + 1;
    return { pre: written.slice(0, end), typed: written.slice(end), word: ` ${word}`, rest: ` ${rest}` };
  }
  const letters = graphemes(written);
  return {
    pre: letters.slice(0, -2).join(''),
    typed: letters.slice(-2).join(''),
    word: word ?? '',
    rest: rest ?? '',
  };
}

export interface DraftLine {
  kind: 'para' | 'head' | 'item';
  text: string;
}

/** What is suggested after the sentence. */
export function draftOf(t: Translate, kind: IntroKind): DraftLine[] {
  const lines: DraftLine[] = [];
  if (kind !== 'deck') lines.push({ kind: 'para', text: t(`editorIntro.scene.${kind}.more`) });
  if (kind === 'doc') lines.push({ kind: 'head', text: t('editorIntro.scene.doc.moreHead') });
  const items = piecesOf(t(`editorIntro.scene.${kind}.moreList`));
  return [...lines, ...items.map((text): DraftLine => ({ kind: 'item', text }))];
}

export function fileNameOf(t: Translate, kind: IntroKind): string {
  if (kind === 'doc') return t('editorIntro.scene.doc.title');
  return t(kind === 'deck' ? 'editorIntro.scene.deck.title' : 'editorIntro.scene.page.brand');
}

export type MenuRow = 'drawImage' | 'findPhoto' | 'chart' | 'table' | 'findVideo' | 'explainer' | 'quiz';
export type RowIcon = 'image' | 'photo' | 'chart' | 'table' | 'video' | 'film' | 'quiz';

/** Before anything is typed after "@". */
export const ROWS_OPEN: readonly MenuRow[] = ['drawImage', 'findPhoto', 'chart', 'table'];

export const ROW_ICON: Readonly<Record<MenuRow, RowIcon>> = {
  drawImage: 'image',
  findPhoto: 'photo',
  chart: 'chart',
  table: 'table',
  findVideo: 'video',
  explainer: 'film',
  quiz: 'quiz',
};

/** Something that a scene makes from the "@" menu. */
export interface Make {
  m: string;
  /** What is typed after "@". */
  word: string;
  /** What the menu offers then, and which of it is taken. */
  rows: readonly MenuRow[];
  target: MenuRow;
  icon: RowIcon;
  kindName: string;
  note: string;
  ask: string;
  go: string;
  about: string;
  phases: readonly [string, string];
}

export function makeOf(t: Translate, m: string): Make {
  if (m === 'image') {
    return {
      m,
      word: t('editorIntro.scene.lesson.atImage'),
      rows: ['drawImage', 'findPhoto'],
      target: 'drawImage',
      icon: 'image',
      kindName: frameWord(t, 'toolDialogs.pending.kind.image'),
      note: t('toolDialogs.pending.drawn'),
      ask: t('toolDialogs.pending.ask.drawing'),
      go: t('toolDialogs.pending.go.drawing'),
      about: t('editorIntro.scene.lesson.imageAbout'),
      phases: [
        frameWord(t, 'toolDialogs.pending.phase.drawing'),
        frameWord(t, 'toolDialogs.pending.phase.placing'),
      ],
    };
  }
  if (m === 'video') {
    return {
      m,
      word: t('editorIntro.scene.lesson.atVideo'),
      rows: ['findVideo', 'explainer'],
      target: 'explainer',
      icon: 'film',
      kindName: frameWord(t, 'toolDialogs.pending.kind.explainer'),
      note: t('toolDialogs.pending.madeForYou'),
      ask: frameWord(t, 'toolDialogs.pending.ask.explainer'),
      go: t('toolDialogs.pending.go.explainer'),
      about: t('editorIntro.scene.lesson.videoAbout'),
      phases: [
        t('toolDialogs.pending.phase.writing_script'),
        frameWord(t, 'toolDialogs.pending.phase.recording_voice'),
      ],
    };
  }
  return {
    m,
    word: t('editorIntro.scene.lesson.atQuiz'),
    rows: ['quiz'],
    target: 'quiz',
    icon: 'quiz',
    kindName: frameWord(t, 'toolDialogs.pending.kind.quiz'),
    note: '',
    ask: frameWord(t, 'toolDialogs.pending.ask.quiz'),
    go: t('toolDialogs.pending.go.quiz'),
    about: t('editorIntro.scene.lesson.quizAbout'),
    phases: [
      t('toolDialogs.pending.phase.setting_up_answers'),
      frameWord(t, 'toolDialogs.pending.phase.building'),
    ],
  };
}

function piecesOf(text: string): string[] {
  return text
    .split('|')
    .map((piece) => piece.trim())
    .filter(Boolean);
}
