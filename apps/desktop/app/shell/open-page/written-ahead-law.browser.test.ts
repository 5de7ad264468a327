/*
 * Plays random stories of a person who asks for pages, types, presses and turns to a field, and
 * keeps a simple model beside the real code. Each letter goes into the model, for the page or
 * field it is meant for, and also on its way as a key press, until a test frame notes what it was
 * sent. At the end both must agree. The message of a failing story tells its steps in order.
 */
import { afterEach, expect, test } from 'vitest';
import { type Random, randomFrom, seedsToPlay, toldAgainBy } from '../../../../../scripts/seeded-random.ts';
import { pause } from '../../core/pause.ts';
import { type FrameTarget, setEditorFrame } from '../../editor/frame/frame-target.ts';
import { takeFrameReport } from '../../editor/reports/frame-reports.ts';
import { goOnWriting } from './first-words.ts';
import {
  dropLetters,
  keepLettersFor,
  keepLettersForOpening,
  openNewPage,
  takeLetters,
} from './written-ahead.ts';
import '../../editor/frame/document-frame.css';

/**
 * Whoever asks for pages, writes at once, presses beside them and turns to a field: each letter stands where it was meant, and nowhere
 * else. What was typed for a page stands in it in its order, whatever comes first.
 */
const SEEDS = seedsToPlay(20);
const STEPS = 30;

/**
 * `text` is what the frame was sent, `meant` what the person typed for it. When a page opens,
 * those that were opening or there are `gone`, but one still `made` stays, as it can come later.
 */
interface Page {
  name: string;
  isNew: boolean;
  /** Where it is on its way. */
  stage: 'made' | 'opens' | 'there' | 'gone';
  text: string;
  /** What has to stand in it if it comes. */
  meant: string;
  answer?: (path: string | null) => void;
}

afterEach(() => {
  dropLetters();
  setEditorFrame(null);
});

test.each(SEEDS)('what is typed stands where it was meant: story %i', async (seed) => {
  const random = randomFrom(seed);
  const told: string[] = [];
  const world = begin();
  for (let step = 0; step < STEPS; step++) told.push(await go(world, random));
  const wrong = world.pages
    .filter(({ stage, text, meant }) => stage === 'there' && text !== meant)
    .map(({ name, text, meant }) => ({ name, text, meant }));
  // What is still being made isn't waited for in the next story.
  for (const { answer } of world.pages) answer?.(null);
  // `keepLettersFor` goes on only after its promise has settled, and then forgets the page it was
  // making. A request in the next story would otherwise join that page.
  await pause(0);
  const story = `${told.join(', ')}\n${toldAgainBy(seed)}`;
  expect([wrong, world.field.value], story).toEqual([[], world.inField]);
});

function begin() {
  document.body.innerHTML = `<header><h1>Plan</h1></header><button>New</button><button>Other</button><input>
    <div class="doc-pane" style="height: 200px"><div class="doc-frames"></div></div>`;
  const [asks, other] = document.querySelectorAll('button');
  asks!.focus();
  return {
    asks: asks!,
    other: other!,
    name: document.querySelector('h1')!,
    field: document.querySelector('input')!,
    place: document.querySelector<HTMLElement>('.doc-frames')!,
    pages: [] as Page[],
    /** The page for which the person writes, the field, or nothing that takes letters. */
    at: null as Page | 'field' | null,
    inField: '',
    typed: 0,
  };
}

type World = ReturnType<typeof begin>;

/** Answers what was done. */
async function go(world: World, random: Random): Promise<string> {
  const { pages, other, field, at } = world;
  const made = pages.find(({ stage }) => stage === 'made');
  const opening = pages.find(({ stage }) => stage === 'opens');
  // 0 to 5 type, and so does a number whose condition doesn't hold: 7 while a page is on its way,
  // or 13 when the person waits for none.
  const step = random(16);
  if (step === 6) return ask(world, made);
  if (step === 7 && !made && !opening) return openOld(world);
  if (step === 8 && made) return opens(world, made);
  if (step < 11 && step > 7 && opening) return comes(world, opening);
  if (step === 11) {
    press(other);
    world.at = null;
    return 'presses a button';
  }
  if (step === 12) {
    press(field);
    world.at = 'field';
    return 'turns to the field';
  }
  // A press where the page will be, or on its name, leaves `at` as it is: the letters after it are
  // still meant for that page.
  const isWaiting = at !== null && (at === made || at === opening);
  if (step === 13 && isWaiting) {
    press(world.place);
    return 'presses where the page will be';
  }
  if (step === 14 && isWaiting && at.isNew) {
    press(world.name);
    return 'presses the name';
  }
  if (step !== 15) return type(world, random);
  // The other steps give way only to microtasks. Timers, such as those for the frame's reports,
  // get their turn here.
  await pause(260);
  return 'rests';
}

function ask(world: World, made?: Page): string {
  press(world.asks);
  if (made) {
    // A second request joins the page that is being made. Its null ends nothing, as only the first
    // call lets that page go.
    void keepLettersFor(async () => null);
    world.at = made;
    return 'asks again';
  }
  const page: Page = { name: `new-${world.pages.length}`, isNew: true, stage: 'made', text: '', meant: '' };
  world.pages.push(page);
  const making = Promise.withResolvers<string | null>();
  page.answer = making.resolve;
  void keepLettersFor(() => making.promise);
  world.at = page;
  return `asks for ${page.name}`;
}

function openOld(world: World): string {
  const page: Page = { name: `old-${world.pages.length}`, isNew: false, stage: 'made', text: '', meant: '' };
  world.pages.push(page);
  press(world.other);
  world.at = page;
  return opens(world, page);
}

function opens(world: World, page: Page): string {
  // All this runs in one turn, before `keepLettersFor` hears the answer. By then the page is no
  // longer the one being made, so its letters aren't let go.
  if (page.isNew) openNewPage(page.name);
  keepLettersForOpening(page.name);
  page.answer?.(page.name);
  setEditorFrame(null);
  world.place.replaceChildren();
  for (const other of world.pages) if (other.stage !== 'made') other.stage = 'gone';
  page.stage = 'opens';
  if (world.at !== page && world.at !== 'field') world.at = null;
  return `${page.name} opens`;
}

function comes(world: World, page: Page): string {
  const frame = document.createElement('iframe') as unknown as FrameTarget;
  frame.className = 'doc-frame';
  frame.send = (channel, ...[sent]) => {
    if (channel === 'toolbar:action') page.text += (sent as { value: string }).value;
    if (channel === 'keyboard:offered') setTimeout(takeFrameReport, 0, 'keyboard:wanted', sent);
    if (channel === 'frame:draw') setTimeout(takeFrameReport, 0, 'frame:drawn');
  };
  world.place.replaceChildren(frame);
  setEditorFrame(frame);
  page.stage = 'there';
  goOnWriting(frame, 'doc', '', takeLetters());
  // Whoever has only pressed a button is led to the page that has come.
  if (document.activeElement === frame) world.at = page;
  return `${page.name} is there`;
}

function type(world: World, random: Random): string {
  const { activeElement: place } = document;
  const { at, pages } = world;
  // Among words, a space presses no button.
  const isBetween = at !== null && at !== 'field' && at.meant !== '' && random(5) === 0;
  // Letters don't repeat: U+0100 comes first, then U+0101. One that is lost, doubled or out of
  // order therefore shows in the comparison.
  const key = isBetween ? ' ' : String.fromCodePoint(0x100 + world.typed++);
  if (at === 'field') world.inField += key;
  else if (at) at.meant += key;
  // Keys in a focused frame go to its own document, so no event is sent here and the letter is
  // added directly.
  if (place instanceof HTMLIFrameElement) pages.find(({ stage }) => stage === 'there')!.text += key;
  else {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
    // A dispatched event types nothing by itself. The field gets the letter here, unless a
    // listener has prevented it.
    if (place!.dispatchEvent(event) && place === world.field) world.field.value += key;
  }
  return key;
}

/** As a browser does. */
function press(place: HTMLElement): void {
  // A dispatched mousedown doesn't move the focus, so that follows by hand.
  place.dispatchEvent(new MouseEvent('mousedown', { detail: 1, bubbles: true, cancelable: true }));
  if (place.matches('button, input')) place.focus();
  else (document.activeElement as HTMLElement | null)?.blur();
}
