// The self-playing picture of the app: what a demo is made of. A demo is a script of steps over a mock window; nothing is
// drawn here.

export type StageSceneName = 'files' | 'chat' | 'editor' | 'responses';
/** How the window is framed. */
export type StageCamera = 'whole' | 'modal' | 'bar' | 'chat';
export type StageUpload = 'sheet' | 'picker' | 'confirm' | 'uploading' | 'done';
/** What Vyr makes comes as an offer, is being made, and stands there. */
export type StageMedia = 'offer' | 'making' | 'done';

export type StageBlock =
  | { id: string; kind: 'title' | 'heading' | 'text' | 'item'; text: string }
  /** The first row is the head. Cells are known as in every sheet: A2 is the first one below the head. */
  | {
      id: string;
      kind: 'sheet';
      rows: readonly (readonly string[])[];
      formulas: Readonly<Record<string, string>>;
    }
  | { id: string; kind: 'chart'; label: string; bars: readonly (readonly [name: string, value: number])[] }
  | { id: string; kind: 'signatures'; roles: readonly string[]; names: readonly string[] }
  | { id: string; kind: 'quiz'; question: string; options: readonly string[]; right: number }
  | { id: string; kind: 'form'; fields: readonly string[]; options: readonly string[]; button: string }
  /** A film that tells one line after the other. */
  | { id: string; kind: 'film'; lines: readonly string[] }
  | {
      id: string;
      kind: 'game';
      title: string;
      /** In each, one of three pictures is to be found. */
      rounds: readonly { pictures: readonly StagePicture[]; right: number }[];
      /** The other players. */
      board?: readonly StagePlayer[];
    };

export type StagePicture =
  'apple' | 'carrot' | 'cherry' | 'fish' | 'shell' | 'cat' | 'umbrella' | 'guitar' | 'drum';

export interface StagePlayer {
  name: string;
  score: number;
  /** As "0:34". */
  time: string;
}

export interface StageResponses {
  /** What the columns show. */
  head: readonly string[];
  rows: readonly (readonly string[])[];
  /** By what the rows can be narrowed down. */
  filters?: readonly string[];
}

/** What Vyr proposes to write on, in a block. */
export interface StageGhost {
  at: string;
  text: string;
}

/** Where a text is typed: a block's id, or a field of the window. */
export type StageTarget = 'chat' | 'box' | 'phone' | 'fx' | 'at' | (string & {});

/** The mock app at one moment. */
export interface StageState {
  scene: StageSceneName;
  cam: StageCamera;
  /** The block that is scrolled into view. */
  focus: string | null;

  menu: 'create' | null;
  /** The menu's highlighted row. */
  hi: 'upload' | null;
  /** What the pointer is at: the `data-at` of an element. */
  cursor: string | null;
  clicks: number;

  files: readonly string[];
  upload: StageUpload | null;
  picked: boolean;

  /** Vyr has answered, and the page can be opened. */
  chatQ: boolean;
  chatDraft: string;
  chatSent: string | null;
  /** What is asked of Vyr beside the page. */
  boxDraft: string;
  boxSent: boolean;

  /** The ids of the blocks on the page. */
  shown: readonly string[];
  /** By block. */
  text: Readonly<Record<string, string>>;
  /** The block that has the caret. */
  caret: string | null;
  ghost: StageGhost | null;
  /** A key that is being pressed. */
  key: string | null;
  flash: readonly string[];
  /** Texts that are linked values. */
  links: readonly string[];
  media: Readonly<Record<string, StageMedia>>;

  /** How many body rows a table has so far; 0 for all of them. */
  table: number;
  cell: string | null;
  filled: readonly string[];
  range: readonly string[] | null;
  fxDraft: string;

  /** The line that a film tells. */
  vframe: number;
  /** How many rounds have been played. */
  game: number;
  qr: boolean;
  board: boolean;

  filter: string | null;
  /** The line that begins with "@", and what it will make. */
  at: { make: string } | null;
  atQ: string;

  signed: number;
  /** The line for which somebody draws a signature. */
  signSheet: number | null;
  /** The line whose record is being looked at. */
  sigCheck: number | null;

  /** How many findings have been put right. */
  applied: number;
  /** The choice of colours is open. */
  design: boolean | null;
  /** The theme that is pointed at, and the one that the page wears. */
  themeOpt: string | null;
  theme: string | null;

  /** What is said at the foot of the window, and the language that it is about. */
  notice: string | null;
  noticeLang: string | null;

  /** The chosen answer of a quiz, counted from 1. */
  chip: number;
  /** What Vyr has found about the page is open. */
  sheet: boolean;
  issues: readonly string[];
  /** The page is about to open. */
  later: boolean;
  /** A film plays. */
  playing: boolean;

  responses: StageResponses | null;
  respMenu: boolean;
  published: boolean;

  /** Somebody answers on a phone. */
  phone: boolean;
  phoneName: string;
  phoneAns: number;
  phoneSent: boolean;
}

/** One beat of a script. What it doesn't name stays as it is. */
export interface StageStep extends Partial<Omit<StageState, 'clicks' | 'text' | 'chatSent'>> {
  /** How long it stays, before `STAGE_PACE`. Typing comes on top. */
  ms: number;
  /** The chapter that begins here. */
  cap?: number;
  click?: true;
  /** Sends the draft of the chat, or of the box beside the page. */
  sent?: 'chat' | 'box';
  /** What the page shows as it opens: ids of blocks. */
  show?: readonly string[];
  type?: { at: StageTarget; text: string };
  /** Texts that take the place of those of blocks. */
  set?: Readonly<Record<string, string>>;
}

export interface StageDemo {
  id: string;
  /** The badges of the two languages in which its page exists. */
  langs?: readonly { lang: string }[];
  /** What happens in each chapter, in a few words. */
  caps: readonly string[];
  steps: readonly StageStep[];
  blocks: readonly StageBlock[];
  /** The step that is shown where the demo stands still; without one, its end. */
  side?: number;
}
