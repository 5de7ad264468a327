// A text file that somebody writes in. What is typed is kept on this device at once, and saved after a short pause. What
// another program has changed in the file meanwhile stays in it.
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import type { WriteAnswer } from '#shared/shell/desktop-bridge.ts';
import { mergeLines } from '#shared/text/merge-lines.ts';
import { startOfOthers } from '#shared/text/start-of-others.ts';
import { computeMinimalEdit, goesOn } from '#shared/text/text-merge.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { windowGoes } from '../../../core/service/api-client.ts';
import { classifyNetworkError } from '../../../core/service/network-error.ts';
import { likelyArrived } from '../../../core/service/unheard-saves.ts';
import { createStore } from '../../../core/store.ts';
import { FILE_WRITTEN_EVENT, sendWindowEvent } from '../../../core/window-events.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import { type DraftHold, holdDraft, isHeldElsewhere } from '../../files/drafts/draft-hold.ts';
import {
  clearDraft,
  draftBase,
  draftsOf,
  ownDraft,
  persistDraft,
  takeDraftOver,
} from '../../files/drafts/page-draft.ts';
import { createNamedFile } from '../../files/new-file.ts';
import { pathByNow } from '../../files/path-by-now.ts';
import { Unshowable } from '../file-problem.ts';
import { readBytes, textOf } from '../read-file.ts';
import { type OpenText, openTexts } from './open-texts.ts';
import { TextPlace } from './text-place.ts';

export interface WritingState {
  /** As a field shows it: each line ends in one line feed. */
  value: string;
  /** "waiting": the last try to save has failed, and another one follows. */
  is: 'saved' | 'saving' | 'waiting';
}

interface SavedFile {
  text: string;
  revision: string | undefined;
}

/** A longer text would make each letter wait. */
export const MOST_BYTES = 1_000_000;
export const SAVE_AFTER_MS = 1000;
const TRY_AGAIN_MS = 5000;
/** Each follows a change that another program made between reading the file and writing it. */
const MOST_ROUNDS = 5;

const log = createLogger('viewer');

/** Words of the text were kept here that never reached the file, and no other window is writing them. */
export async function hasLeftWords(path: string): Promise<boolean> {
  for (const draft of draftsOf(path)) if (!(await isHeldElsewhere(draft))) return true;
  return false;
}

/** Words that were kept here and never reached the file are in the text again. Fails with `Unshowable`. */
export async function beginWriting(path: string): Promise<TextWriting> {
  for (const text of openTexts) {
    if (!(text instanceof TextWriting && text.isLeftAt(path))) continue;
    await text.save();
    return text;
  }
  if ((await readBytes(path, { most: MOST_BYTES })).isCut) throw new Unshowable('too-large');
  const file = await readNow(path);
  const writing = new TextWriting(path, file);
  void writing.lookUp();
  for (const draft of draftsOf(path)) {
    // It may end in the middle of a word that is being typed there.
    if (await isHeldElsewhere(draft)) continue;
    takeDraftOver(draft);
    // Another file has the name of one that is gone: its words get a file of their own.
    await writing.goOnFrom(draft.content, draft.isOfGonePage ? null : (draftBase(draft) ?? file.text));
    // It waits for its file, and the others for the next time.
    if (ownDraft(path)) break;
  }
  return writing;
}

export class TextWriting implements OpenText {
  readonly state;
  readonly place: TextPlace;
  #saved: SavedFile;
  /** What was written since without an answer. The file may hold it by now. */
  #unanswered: readonly string[] = [];
  /** The names of all saves since the file was known for sure. */
  #sent: readonly string[] = [];
  /** What the words were made of that were kept on this device, until they are brought together with the file. Null: of a file that is gone. */
  #kept: { base: string | null } | null = null;
  #text: string;
  /** What the file held when the writing began, until words of that are replaced: then it goes to the trash. */
  #before: string | null;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #saving: Promise<boolean> | null = null;
  #looking: Promise<void> = Promise.resolve();
  #isToLook = false;
  #isHeld = false;
  #isShown = false;
  #isComposing = false;
  /** The file may have changed while a word was composed. */
  #hasNews = false;
  #hold: DraftHold | null = null;

  constructor(path: string, saved: SavedFile) {
    this.place = new TextPlace(path);
    this.#saved = saved;
    this.#text = saved.text;
    this.#before = saved.text;
    this.state = createStore<WritingState>({ value: shown(saved.text), is: 'saved' });
  }

  get filePath(): string {
    return this.place.filePath;
  }

  get lastingId(): string | undefined {
    return this.place.lastingId;
  }

  get isSaved(): boolean {
    return this.#text === this.#saved.text;
  }

  lookUp(): Promise<void> {
    return this.place.lookUp();
  }

  /** Nobody sees it any more, and its last words aren't in the file yet. */
  isLeftAt(path: string): boolean {
    return !this.#isShown && !this.#isHeld && this.filePath === path;
  }

  /** A field shows it, until the answered function is called. Whoever leaves while they write has written. */
  show(): () => void {
    this.#isShown = true;
    openTexts.add(this);
    return () => {
      this.#isShown = false;
      this.#isComposing = false;
      void this.save().finally(() => {
        // What can't be saved now is offered wherever the file is opened.
        if (!this.#isShown) this.#letDraftGo();
      });
    };
  }

  async hold(): Promise<void> {
    await this.save();
    this.#isHeld = true;
    clearTimeout(this.#timer);
  }

  goOn(): void {
    if (!openTexts.has(this)) return;
    this.#isHeld = false;
    void this.save();
  }

  moveTo(path: string): void {
    this.place.moveTo(path);
  }

  /** A word is being composed in the field, or is chosen now. Until then, nothing from elsewhere comes into the text: it would end that. */
  compose(isComposing: boolean): void {
    this.#isComposing = isComposing;
    if (isComposing || !this.#hasNews) return;
    this.#hasNews = false;
    void this.followFile();
  }

  /** One look after another: what is written there during one is seen in the next. */
  followFile(): Promise<void> {
    const look = (): Promise<void> => {
      this.#isToLook = false;
      return this.#lookAtFile();
    };
    if (!this.#isToLook) this.#looking = this.#looking.then(look, look);
    this.#isToLook = true;
    return this.#looking;
  }

  async #lookAtFile(): Promise<void> {
    // Its answer says nothing of what others have written behind it.
    await this.#saving;
    const { revision } = this.#saved;
    // What was typed and isn't saved yet meets the file when it is.
    const isAsSaved = () => {
      this.#hasNews ||= this.#isComposing;
      const isSaved = !this.#saving && this.isSaved && this.#saved.revision === revision;
      return this.#isShown && !this.#isComposing && isSaved;
    };
    if (!isAsSaved()) return;
    const path = this.filePath;
    const now = await readNow(path).catch(() => null);
    if (!now || now.revision === revision) return;
    // Another file may have its name by now.
    if ((await pathByNow(this)) !== path || !isAsSaved()) return;
    await this.#bringTogether(this.#saved.text, now);
  }

  giveUp(): void {
    this.#isHeld = true;
    clearTimeout(this.#timer);
    openTexts.delete(this);
    this.#letDraftGo();
  }

  /** The field holds this now. */
  type(value: string): void {
    this.#text = withTyped(this.#text, value);
    const base = this.#kept ? this.#kept.base : this.#saved.text;
    const file = base === null ? { isOfGonePage: true } : { pageId: this.lastingId };
    this.#hold ??= holdDraft();
    persistDraft(this.filePath, this.#text, base ?? undefined, { ...file, holder: this.#hold?.name });
    this.state.set({ value, is: 'saving' });
    this.#saveAfter(SAVE_AFTER_MS);
  }

  /** Settles to true once all that was typed until then is in the file. Else it is kept here, and tried again. */
  save(): Promise<boolean> {
    clearTimeout(this.#timer);
    // Nobody will hear how the one on its way has ended.
    if (windowGoes.isGoing && this.#saving && !this.#kept && !this.#isHeld) void this.#send(this.#text);
    this.#saving ??= this.#write().finally(() => {
      this.#saving = null;
    });
    return this.#saving;
  }

  /** Goes on from words that were kept on this device, and were made of the text `base`; null when they are of a file that is gone. */
  async goOnFrom(text: string, base: string | null): Promise<void> {
    openTexts.add(this);
    this.#text = text;
    this.#kept = { base };
    this.state.set({ value: shown(text), is: 'saving' });
    await this.save();
  }

  async #write(): Promise<boolean> {
    // Another try changes nothing where the person may not write any more, or is signed out.
    let isWorthAnother = true;
    for (let round = 0; round < MOST_ROUNDS; ) {
      if (this.#isHeld) return false;
      if (this.#kept) {
        if (!(await this.#bringTogether(this.#kept.base, this.#saved))) break;
        this.#kept = null;
      }
      const text = this.#text;
      if (text === this.#saved.text) {
        clearDraft(this.filePath);
        if (!this.#isShown) openTexts.delete(this);
        this.#say('saved');
        return true;
      }
      // While nobody answered, it may have got another name.
      if (this.#unanswered.length > 0) await this.place.follow();
      const answer = await this.#send(text);
      if (answer.success) {
        if (this.#isReplacing(text)) this.#before = null;
        this.#saved = { text, revision: answer.revision };
        this.#unanswered = [];
        this.#sent = [];
        if (answer.newPath) this.place.foundAt(answer.newPath);
        sendWindowEvent(FILE_WRITTEN_EVENT, this.filePath);
        continue;
      }
      if (answer.status !== 409) {
        log.warn('[text] not saved', answer.status ?? 0);
        this.#unanswered = likelyArrived([...this.#unanswered, text]);
        isWorthAnother = classifyNetworkError({ status: answer.status, message: answer.error }).transient;
        break;
      }
      round++;
      if (answer.newPath) this.place.foundAt(answer.newPath);
      const now = await readNow(this.filePath).catch(() => null);
      if (!now) break;
      const { text: sure } = this.#saved;
      const base = startOfOthers([sure, ...this.#unanswered], sure, now.text, mergeLines);
      if (!(await this.#bringTogether(base, now))) break;
    }
    this.#say('waiting');
    if (isWorthAnother) this.#saveAfter(TRY_AGAIN_MS);
    return false;
  }

  #send(text: string): Promise<WriteAnswer> {
    const save = { name: crypto.randomUUID(), unheard: this.#sent };
    this.#sent = likelyArrived([...this.#sent, save.name]);
    return window.veskarune
      .writeFile(this.filePath, text, this.#saved.revision, this.#isReplacing(text), save)
      .catch((error: unknown): WriteAnswer => ({ success: false, status: 0, error: String(error) }));
  }

  #isReplacing(text: string): boolean {
    return this.#before !== null && !isOnlyAddedTo(this.#before, text);
  }

  #letDraftGo(): void {
    this.#hold?.letGo();
    this.#hold = null;
  }

  /** Where both changed the same words, the file keeps its own, and the person's text gets a file beside it. */
  async #bringTogether(base: string | null, file: SavedFile): Promise<boolean> {
    const mine = this.#text;
    const isOwn = file.text === mine || (base !== null && goesOn(base, file.text, mine));
    let merged = isOwn ? mine : base === null ? null : mergeLines(base, mine, file.text);
    if (merged === null) {
      const copy = await createNamedFile(parentOf(this.filePath), leafOf(this.filePath), { content: mine });
      if (!copy.path) return false;
      // What is typed meanwhile goes there, too.
      for (let kept = mine; kept !== this.#text; ) {
        const text = this.#text;
        const answer = await window.veskarune.writeFile(copy.path, text).catch(() => null);
        if (!answer?.success) return false;
        kept = text;
      }
      const words = { file: leafOf(this.filePath), copy: copy.name ?? '' };
      showToast(t('filesViewer.textBeside', words), { kind: 'warning', durationMs: 12_000 });
      merged = file.text;
    }
    this.#saved = file;
    this.#unanswered = [];
    this.#sent = [];
    this.#text = merged;
    this.state.update(({ is }) => ({ is, value: shown(merged) }));
    return true;
  }

  #say(is: WritingState['is']): void {
    this.state.update((now) => (now.is === is ? now : { ...now, is }));
  }

  #saveAfter(ms: number): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void this.save(), ms);
  }
}

/** `text` with what was typed in the field that shows it. All else stays as it is, also the ends of its lines. */
export function withTyped(text: string, value: string): string {
  const edit = computeMinimalEdit(shown(text), value);
  if (!edit) return text;
  const lineEnd = /\r\n?|\n/.exec(text)?.[0] ?? '\n';
  const start = placeIn(text, edit.index);
  const end = placeIn(text, edit.index + edit.deleteCount);
  return text.slice(0, start) + edit.insert.replaceAll('\n', lineEnd) + text.slice(end);
}

/** Whether all that was there still stands, in one piece or line by line. */
function isOnlyAddedTo(before: string, text: string): boolean {
  if (!computeMinimalEdit(before, text)?.deleteCount) return true;
  const lines = text.split('\n');
  let at = 0;
  return before.split('\n').every((line) => {
    at = lines.indexOf(line, at) + 1;
    return at > 0;
  });
}

function shown(text: string): string {
  return text.replace(/\r\n?/g, '\n');
}

/** Where the letter stands that is the `at`-th of those that are shown. */
function placeIn(text: string, at: number): number {
  if (!text.includes('\r\n')) return at;
  let place = 0;
  for (let seen = 0; seen < at; seen++) place += text.startsWith('\r\n', place) ? 2 : 1;
  return place;
}

async function readNow(path: string): Promise<SavedFile> {
  const { success, content, revision } = await window.veskarune.readFile(path);
  if (!success || typeof content !== 'string') throw new Unshowable('not-loaded');
  if (!content.includes('\ufffd')) return { text: content, revision };
  // Only its bytes tell of another encoding. It is written in UTF-8 from now on.
  const whole = await readBytes(path, { most: MOST_BYTES, cache: 'no-cache' });
  if (whole.isCut) throw new Unshowable('too-large');
  return { text: textOf(whole), revision };
}
