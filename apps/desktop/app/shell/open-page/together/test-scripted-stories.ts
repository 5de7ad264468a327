// For tests: people who write in a page whose scripts draw. Each has a part of the page, types at 60 to 90 words a minute, presses
// Enter, pastes, takes back and deletes there, and now and then parts the paragraph in which somebody else is writing.
import { DRAWN_CLASS, SCRIPTED_PAGES, type ScriptedPage } from './test-scripts.ts';
import {
  clock,
  closePages,
  follow,
  type Kind,
  openFor,
  room,
  Story,
  showPart,
  wordsOf,
  writers,
} from './test-stories.ts';
import type { TestWriter } from './test-writer.ts';

/** In a deck and in an explainer, each person has a slide or a scene of their own. */
export type Layout = Kind | 'explainer';

/**
 * The Play must exist before openFor, as its constructor sets the runScripts that openFor calls
 * for each writer's page, and page() must come first too, as it makes the html. After `seconds` of
 * writing, 8 s let the hands finish and the messages arrive. The scripts stop after that, so that
 * nothing is drawn any more while look compares the screens with the file. Chance is drawn from
 * the seed call by call, so another order of these steps tells another story for the same seed.
 */
export async function playScripted(
  seed: number,
  name: keyof typeof SCRIPTED_PAGES,
  layout: Layout,
  seconds: number,
): Promise<Story> {
  const page: ScriptedPage = SCRIPTED_PAGES[name];
  // A story has no kind for an explainer, so that layout goes as a web page here, while Play keeps
  // the real one.
  const story = new Story(seed, layout === 'explainer' ? 'web' : layout);
  // random(3) gives 0, 1 or 2: three people write at 0, and two otherwise.
  const people = writers.slice(0, story.random(3) ? 2 : 3);
  const play = new Play(story, page, people, layout);
  const html = play.page();
  await openFor(people, story, seed, html);
  for (const writer of people) clock.after(story.random(500), () => follow(play.hand(writer)));
  await clock.pass(seconds * 1000);
  // The hands ask for this between words, so each still types its word to the end and does one
  // more act. The 8 s below leave time for that.
  play.isOver = true;
  await clock.pass(8000);
  play.endScripts();
  await clock.pass(2000);
  // This has to come before openAgain, which closes the pages and adds words to the file. The END
  // in the log therefore shows those words too.
  play.look(html);
  await play.openAgain();
  story.log.push('START', html, 'END', room.text);
  return story;
}

const id = (name: string) => `data-lumivex-ele-id="${name}"`;
const at = (document: Document, name: string | null | undefined) =>
  document.querySelector<HTMLElement>(`[${id(name ?? '')}]`);
const idOf = (el: Element | null | undefined) => el?.getAttribute('data-lumivex-ele-id');

class Play {
  isOver = false;
  readonly #story: Story;
  readonly #page: ScriptedPage;
  readonly #people: readonly TestWriter[];
  /** Whether each word is to stand there in the end. */
  readonly #expected = new Map<string, boolean>();
  /** The words that the file had, and in whose part. */
  readonly #owners = new Map<string, TestWriter>();
  /** What somebody has written in one go stays together, whatever others do there. */
  readonly #runs: string[][] = [];
  /**
   * One switch for each time that a page has run its script; endScripts turns all of them off.
   */
  #scripts: { isOn: boolean }[] = [];
  readonly #layout: Layout;

  constructor(story: Story, page: ScriptedPage, people: readonly TestWriter[], layout: Layout) {
    [this.#story, this.#page, this.#people, this.#layout] = [story, page, people, layout];
    story.runScripts = (writer) => this.#runScript(writer);
  }

  /**
   * Each person gets a title of one word and two lines of two words: base0q is the first person's
   * title, base1q to base4q fill the lines, and the second person's title is base5q. Each of these
   * words is noted with its owner, which is how linesOf finds somebody's lines before they have
   * typed there. What the scripted page has `inside` goes into the first part alone, and its words
   * have no owner.
   */
  page(): string {
    const { inside = '', behind = '', script, type } = this.#page;
    const scenes: { id: string; title: string }[] = [];
    const parts = this.#people.map((writer, n) => {
      const word = () => {
        const made = this.#story.newWord('base');
        this.#owners.set(made, writer);
        return made;
      };
      const line = (name: string) => `<p ${id(`${name}${n}`)}>${word()} ${word()}</p>`;
      const title = word();
      // The same path leads to the title in the data of the film. A new title is given by this
      // path, and wrongTitles compares both places in the end.
      const path = this.#layout === 'explainer' ? `data-lxm-text="scenes.${n}.title" ` : '';
      const heading = `<h2 ${path}${id(`h${n}`)}>${title}</h2>`;
      scenes.push({ id: `s${n}`, title });
      const inner = `${heading}\n${n ? '' : inside}\n${line('a')}\n${line('b')}`;
      return {
        doc: inner,
        web: `<section ${id(`s${n}`)}>\n${inner}\n</section>`,
        deck: `<section data-lumivex-slide="${n + 1}" ${id(`s${n}`)}>\n<div data-lumivex-box ${id(`x${n}`)}>${inner}</div>\n</section>`,
        explainer: `<li data-lxm-scene="s${n}" ${id(`s${n}`)}>${inner}</li>`,
      }[this.#layout];
    });
    // The script is put in by a function, because replace reads `$&` in a replacement string as
    // the text it has found, and two of the scripted pages have `$&` in their own code.
    const html = this.#story
      .around(this.#layout === 'explainer' ? [explainer(scenes, parts)] : parts)
      .replace('<main', this.#layout === 'explainer' ? '<main data-lxm-root' : '<main')
      .replace(
        '</body>',
        () => `${behind}\n<script${type ? ` type="${type}"` : ''}>${script}</script>\n</body>`,
      );
    // This takes in the words of `inside` as well. A title that stands both in a card and in the
    // data of the film is one key here.
    for (const word of wordsOf(html)) this.#expected.set(word, true);
    return html;
  }

  /** In the page's own window, with the clock of the test. What a script has drawn gets ids by chance, as in a served page. */
  #runScript(writer: TestWriter): void {
    const running = { isOn: true };
    this.#scripts.push(running);
    // The next round is set before this one runs, so a round that throws doesn't end the series.
    // Once the switch is off, the round that still waits does nothing and sets no other.
    const every = (ms: number, run: () => void) =>
      clock.after(ms, () => {
        if (!running.isOn) return;
        every(ms, run);
        trying(run);
      });
    // A function made by the page's own Function has the page's window as its global, so
    // `document` in a script means the page and not the window of the test.
    const { Function: TheirFunction, document, Math: chance } = writer.page as unknown as typeof globalThis;
    if (!this.#page.type) trying(() => new TheirFunction('every', this.#page.script)(every));
    for (const el of document.body.querySelectorAll('*')) {
      // Elements that have an id keep it, so this reaches what the script has just drawn. Empty
      // elements get none, and neither does what later rounds of `every` draw. The same drawn
      // element can have another id on each screen.
      if (idOf(el) || el.closest('script, style, br, [data-veskarune-overlay]')) continue;
      if (el.firstChild) el.setAttribute('data-lumivex-ele-id', `z${chance.random().toString(36).slice(2)}`);
    }
  }

  endScripts(): void {
    for (const running of this.#scripts) running.isOn = false;
    this.#scripts = [];
  }

  /** What a person does, and after each key how long it takes until the next one. */
  *hand(writer: TestWriter): Generator<number> {
    // `note` needs its story as `this`, so once taken out it has to be called with it; `random` is
    // a plain function.
    const { random, note } = this.#story;
    const { document } = writer.page;
    const key = () => 110 + random(100);
    const goTo = (el: HTMLElement | null | undefined) => {
      this.#runs.push([]);
      if (el) writer.writeAt(el, el.textContent!.length);
      note.call(this.#story, writer, `goes to ${idOf(el)}`);
    };
    const isFirst = writer === this.#people[0];
    yield* this.#turnTo(writer, writer);
    // The paragraph that `first` names holds no word of this person yet, so linesOf wouldn't find
    // it, and it is looked up by its id.
    goTo((isFirst && at(document, this.#page.first)) || this.#linesOf(writer)[0]);
    while (!this.isOver) {
      const run: string[] = [];
      this.#runs.push(run);
      // Three to six words. The end is asked for between words and not between letters, as look
      // would report half a word as torn.
      for (let words = 3 + random(4); words > 0 && !this.isOver; words--) {
        const word = this.#newWord(writer);
        run.push(word);
        for (const letter of `${word} `) {
          writer.press(letter);
          yield key();
        }
        // Without a caret, further letters would have no place to go, so the person stops for
        // good.
        if (writer.editing) continue;
        this.#story.problems.push(`${writer.name}'s caret is gone at ${word}`);
        return;
      }
      const act = this.#story.pick(ACTS);
      if (act === 'enter') {
        note.call(this.#story, writer, 'presses Enter');
        writer.press('Enter');
      } else if (act === 'paste') {
        // These words are expected, but they join no run, so look doesn't ask whether they stay
        // together. The space pressed afterwards keeps the next typed word from growing onto the
        // last pasted one.
        const words = [this.#newWord(writer), this.#newWord(writer)];
        note.call(this.#story, writer, `pastes ${words.join(' ')}`);
        paste(writer, words.join(random(2) ? ' ' : '\n'));
        yield 400;
        writer.press(' ');
      } else if (act === 'undo') {
        yield 900;
        const gone = this.#taking(writer, 'undoes', () => writer.press('z', { ctrlKey: true }));
        // Words of the file count as somebody else's here. One undo may take several of the
        // person's own words, but the last one typed must be among them. The run has at least one
        // word, since the story wasn't over when this round began.
        const others = gone.filter((word) => !word.startsWith(writer.name));
        if (others.length) this.#story.problems.push(`${writer.name} undid ${others.join(' ')}`);
        if (!gone.includes(run.at(-1)!))
          this.#story.problems.push(`${writer.name} could not undo ${run.at(-1)}`);
        yield 700;
        if (!writer.editing) goTo(this.#linesOf(writer).at(-1));
        writer.press(' ');
      } else if (act === 'delete') {
        const others = this.#linesOf(writer).filter((el) => !el.contains(document.getSelection()!.focusNode));
        // The line with the caret is spared, and of at least two others one is left. With fewer,
        // nothing is deleted and the typing goes on at once.
        if (others.length < 2) continue;
        const value = `[${id(idOf(this.#story.pick(others))!)}]`;
        this.#taking(writer, `deletes ${value}`, () =>
          writer.tell('toolbar:action', { command: 'deleteSingleElement', value }),
        );
        yield 500;
        goTo(this.#linesOf(writer).at(-1));
      } else if (act === 'part') {
        yield* this.#partLineOfOther(writer);
        // In a deck, linesOf finds nothing on a slide that isn't shown, so the person's own slide
        // has to come back first.
        yield* this.#turnTo(writer, writer);
        goTo(this.#linesOf(writer).at(-1));
      } else if (act === 'go' && this.#layout === 'explainer' && random(2)) {
        this.#retitle(writer);
        yield 400;
      } else if (act === 'go') {
        goTo(this.#story.pick(this.#linesOf(writer)));
        writer.press(' ');
      } else yield 500 + random(2000);
      yield key();
    }
  }

  /** Somebody else writes at the end of it. */
  *#partLineOfOther(writer: TestWriter): Generator<number> {
    const other = this.#story.pick(this.#people.filter((one) => one !== writer));
    yield* this.#turnTo(writer, other);
    // The caret is read in the other person's window, but the paragraph and its text on the
    // writer's own screen, which may be some letters behind.
    const focus = other.page.getSelection()?.focusNode;
    const line = at(writer.page.document, idOf(focus?.parentElement?.closest('p')));
    const text = line?.textContent ?? '';
    // The first place with a whole word before it and two whole words, each with a space, behind
    // it. In "base1q base2q ben12q " that is 7, right before base2q. In "base1q base2q " there is
    // none, and nothing is parted.
    const gap = [...text.matchAll(/(?<=q )(?=\w+q \w+q )/g)][0]?.index;
    if (!line || gap === undefined) return;
    this.#story.note(writer, `parts ${idOf(line)} at ${gap}`);
    writer.writeAt(line, gap);
    yield 200;
    writer.press('Enter');
    yield 400;
  }

  /** Nobody can write on a slide that isn't shown. */
  *#turnTo(writer: TestWriter, owner: TestWriter): Generator<number> {
    if (this.#layout !== 'deck') return;
    // page() makes the slides in the order of the people, so a person's place in the list is also
    // the number of their slide, from 0.
    showPart(writer, 'deck', this.#people.indexOf(owner));
    yield 300;
  }

  /** The studio beside an explainer gives a scene another title, in its card and in the data of the film. */
  #retitle(writer: TestWriter): void {
    const path = `scenes.${this.#people.indexOf(writer)}.title`;
    const value = this.#newWord(writer);
    // The old title goes from the writer's screen by this, so it is no longer expected anywhere.
    this.#taking(writer, `gives ${path} the title ${value}`, () =>
      writer.tell('motion:op', { seq: 1, cmd: 'ops', ops: [{ t: 'text', path, value }], label: 'Title' }),
    );
  }

  #linesOf(writer: TestWriter): HTMLElement[] {
    // One word is enough, so a line in which two people have written belongs to both, and an empty
    // paragraph to nobody.
    const isTheirs = (word: string) => word.startsWith(writer.name) || this.#owners.get(word) === writer;
    return [...writer.page.document.querySelectorAll<HTMLElement>('p')].filter(
      (line) => line.checkVisibility() && wordsOf(line.textContent!).some(isTheirs),
    );
  }

  #newWord(writer: TestWriter): string {
    const word = this.#story.newWord(writer.name);
    this.#expected.set(word, true);
    return word;
  }

  /** Whatever goes from the person's own screen by this is no longer expected, and what comes back is. */
  #taking(writer: TestWriter, what: string, act: () => void): string[] {
    // The clock stands still during `act`, so the difference between the two readings is due to it
    // alone. If "base1q ben7q" becomes "base1q", ben7q is set to false and returned; an undo that
    // brings it back sets it to true again.
    const words = () => wordsOf(writer.page.document.body.textContent!);
    const before = words();
    act();
    const after = new Set(words());
    const gone = before.filter((word) => !after.has(word));
    for (const word of gone) this.#expected.set(word, false);
    for (const word of after) if (!before.includes(word)) this.#expected.set(word, true);
    this.#story.note(writer, `${what}: ${gone.join(' ') || '-'}`);
    return gone;
  }

  /** Each word stands once in the file and on all screens, and nothing that was drawn is in the file. */
  look(opened: string): void {
    const { problems } = this.#story;
    const { words, drawn, torn } = read(room.text);
    for (const [word, isExpected] of this.#expected) {
      // An expected word has to be counted exactly once and one that was taken away not at all, so
      // a doubled word is reported like a lost one.
      const count = words.filter((one) => one === word).length;
      if (count !== Number(isExpected)) problems.push(`${word} ${count} times`);
    }
    if (torn) problems.push(`torn: ${torn}`);
    if (this.#layout === 'explainer') problems.push(...wrongTitles(room.text));
    // One page has drawn500z in its file from the start, so the count is held against that of the
    // opened file and not against zero.
    if (drawn > read(opened).drawn) problems.push(`${drawn} pieces of drawing in the file`);
    for (const run of this.#runs) {
      // Words that were taken away drop out first. Places 4, 5, 6 are together; 4, 6 means that
      // something has come between.
      const places = run.map((word) => words.indexOf(word)).filter((place) => place >= 0);
      if (places.some((place, n) => n > 0 && place !== places[n - 1]! + 1))
        problems.push(`not together: ${run.join(' ')}`);
    }
    for (const writer of this.#people) {
      const shown = read(writer.page.document.documentElement.outerHTML).words;
      // The second test finds a word that the screen shows twice, as indexOf gives its first
      // place.
      const more = shown.filter((word, n) => !words.includes(word) || shown.indexOf(word) !== n);
      const missing = this.#page.replacesWords ? [] : words.filter((word) => !shown.includes(word));
      if (more.length + missing.length > 0)
        problems.push(
          `${writer.name} sees ${more.join(' ') || 'nothing'} too much, and not ${missing.join(' ')}`,
        );
    }
  }

  /** Whoever opens the page later and writes a word there changes nothing else. */
  async openAgain(): Promise<void> {
    const [writer] = this.#people as [TestWriter];
    // The second round opens what the first has left, so a change that comes with each opening
    // shows as well.
    for (let n = 0; n < 2; n++) {
      await closePages();
      const before = read(room.text);
      await openFor([writer], this.#story, n, room.text);
      const line = this.#linesOf(writer)[0];
      if (!line) break;
      const word = this.#newWord(writer);
      writer.writeAt(line, line.textContent!.length);
      for (const letter of ` ${word}`) {
        writer.press(letter);
        await clock.pass(100);
      }
      await clock.pass(4000);
      this.endScripts();
      const after = read(room.text);
      // The words are joined in their order, so a word that has moved counts as a change too.
      const isSame = after.words.filter((one) => one !== word).join() === before.words.join();
      if (!isSame || !after.words.includes(word) || after.drawn !== before.drawn)
        this.#story.problems.push(
          `opened again, the file has ${after.words.join(' ')}, and ${after.drawn} drawn`,
        );
    }
    await closePages();
  }
}

type Act = 'enter' | 'paste' | 'undo' | 'delete' | 'part' | 'go' | 'rest';
/**
 * Weights out of 22: Enter is picked in 8 of 22 cases on average, a paste in 2.
 */
const OFTEN: Record<Act, number> = { enter: 8, paste: 2, undo: 3, delete: 2, part: 3, go: 2, rest: 2 };
const ACTS = Object.entries(OFTEN).flatMap(([act, times]) => Array.from({ length: times }, () => act as Act));

/** Somebody may have deleted what the script draws in. In a browser, the page goes on then. */
function trying(run: () => void): void {
  try {
    run();
  } catch {}
}

function paste(writer: TestWriter, text: string): void {
  const { document, DataTransfer, ClipboardEvent } = writer.page;
  const data = new DataTransfer();
  data.setData('text/plain', text);
  const event = new ClipboardEvent('paste', { clipboardData: data, bubbles: true, cancelable: true });
  // An event made by a script inserts nothing by itself. If no listener has called preventDefault,
  // dispatchEvent gives true, and the text is put in here as the browser would do it.
  if ((document.activeElement ?? document.body).dispatchEvent(event))
    document.execCommand('insertText', false, text);
}

const DRAWN = /drawn\d+z/g;

function read(html: string): { words: string[]; drawn: number; torn: string } {
  const page = new DOMParser().parseFromString(html, 'text/html');
  // The source of a script can contain "drawn", and the data of the film says each title once
  // more, so both go before anything is counted.
  for (const el of page.querySelectorAll('script, style, [data-veskarune-overlay]')) el.remove();
  const markup = page.body.outerHTML;
  const drawn = [DRAWN, DRAWN_CLASS].flatMap((what) => markup.match(what) ?? []).length;
  const text = page.body.textContent!;
  const words = wordsOf(text);
  // Each known word is taken out once, and what is left besides white space is torn: "base1q ann
  // base2q" leaves "ann".
  const rest = words.reduce((left, word) => left.replace(word, ' '), text.replace(DRAWN, ' '));
  return { words, drawn, torn: (rest.match(/[^\s\u200b]+/g) ?? []).join(' ') };
}

function explainer(scenes: readonly object[], cards: readonly string[]): string {
  const data = JSON.stringify({ title: 'Film', scenes }, null, 2);
  return `<script type="application/json" data-lxm-data>${data}</script>\n<ol class="lxm-sb" ${id('board')}>\n${cards.join('\n')}\n</ol>`;
}

/** The film has the titles of its cards. */
function wrongTitles(html: string): string[] {
  const page = new DOMParser().parseFromString(html, 'text/html');
  const { scenes } = JSON.parse(page.querySelector('[data-lxm-data]')!.textContent!) as {
    scenes: { title: string }[];
  };
  // One script appends a link that reads drawn1z to each heading, so drawn text is cut out before
  // the titles are compared.
  const shown = Array.from(page.querySelectorAll('h2'), (heading) => heading.textContent!.replace(DRAWN, ''));
  const told = scenes.map(({ title }) => title);
  return String(told) === String(shown) ? [] : [`the film has the titles ${told}, not ${shown}`];
}
