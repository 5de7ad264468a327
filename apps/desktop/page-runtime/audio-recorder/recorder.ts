/**
 * Records what a reader says and plays it back. The microphone is asked for with the press on "Record", and let go as soon as the
 * recording ends. Nothing is sent or stored: the recording lasts as long as the page is open.
 */
import { LONGEST_RECORDING_MS, type SoundRecording } from '#shared/frame/dom/record-sound.ts';
import type { RECORDER_WORDS } from '#shared/page/reader-words.ts';
import { part } from '../drawn-blocks/draw-blocks.ts';
import { recordHere } from './record-by-app.ts';

export interface RecorderControls {
  root: HTMLElement;
  /** Lets go of the microphone and of what was recorded. */
  end(): void;
}

/**
 * Builds the controls around one state, which `show` writes to `data-state` and the click on the
 * main button reads back. `stop` is there only while a recording runs, and `press` numbers the
 * attempts so that a late answer can be told from a current one. With `isResting` the main button
 * stays disabled and the other hidden, so nothing can begin.
 */
export function recorderControls(
  words: typeof RECORDER_WORDS,
  { isResting }: { isResting: boolean },
): RecorderControls {
  const { recorderRecord, recorderStop, recorderPlay, recorderPause, recorderKept } = words;
  // The main button's words in each state; the keys are also the states that `show` accepts. While
  // asking, the button keeps its words but is disabled.
  const does = {
    empty: recorderRecord,
    asking: recorderRecord,
    recording: recorderStop,
    done: recorderPlay,
    playing: recorderPause,
  };
  const main = button(recorderRecord, 'main');
  const again = button(words.recorderAgain, '');
  const time = part('span', 'time');
  const told = part('p', 'told');
  told.setAttribute('role', 'status');
  const box = part('div', 'box', part('div', 'row', main, again, time), told);
  const root = part('div', '', part('style', '', CSS), box);
  const sound = new Audio();
  let stop: (() => void) | null = null;
  /** A press that is no longer wanted when the microphone comes. */
  let press = 0;

  const show = (state: keyof typeof does, note = '') => {
    box.dataset.state = state;
    main.textContent = does[state];
    main.disabled = isResting || state === 'asking';
    again.hidden = state !== 'done' && state !== 'playing';
    told.textContent = note;
  };
  // Revoking the address frees the recorded data. Without the attribute `sound.src` is empty,
  // which `record` takes to mean that there is nothing to go back to.
  const forget = () => {
    sound.pause();
    if (sound.src) URL.revokeObjectURL(sound.src);
    sound.removeAttribute('src');
  };

  const record = async () => {
    const own = ++press;
    // The pause event comes later, when the state is already "asking", so `onpause` leaves it
    // alone.
    sound.pause();
    show('asking');
    let recording: SoundRecording;
    try {
      recording = await recordHere();
    } catch (error) {
      const isMissing = (error as Error).name === 'NotFoundError';
      // What was recorded before stays.
      if (own === press)
        show(sound.src ? 'done' : 'empty', isMissing ? words.recorderMissing : words.recorderRefused);
      return;
    }
    // `end` was called while the microphone was being asked for. It had no `stop` to call yet, so
    // the recording is ended here.
    if (own !== press) return recording.stop();
    // The earlier recording goes only now that a new one has really begun.
    forget();
    const began = Date.now();
    const tick = () => {
      time.textContent = `${clock(Date.now() - began)} / ${clock(LONGEST_RECORDING_MS)}`;
    };
    const ticking = setInterval(tick, 250);
    // The steps at the end hang on the sound, not on the press, so they are the same whatever
    // ended the recording.
    void recording.sound.then((recorded) => {
      clearInterval(ticking);
      stop = null;
      // After `end` no address is made for the sound, since nothing would revoke it.
      if (own !== press) return;
      sound.src = URL.createObjectURL(recorded);
      time.textContent = clock(Date.now() - began);
      show('done', recorderKept);
      main.focus();
    });
    stop = recording.stop;
    // The interval first fires after 250 ms; until then the time would be blank or that of the
    // earlier recording.
    tick();
    show('recording');
  };

  sound.onended = () => show('done', recorderKept);
  // Pausing leaves the source in place, so the next press on play goes on from there.
  sound.onpause = () => box.dataset.state === 'playing' && show('done', recorderKept);
  main.addEventListener('click', () => {
    const { state } = box.dataset;
    if (state === 'recording') stop?.();
    else if (state === 'playing') sound.pause();
    else if (state === 'done') {
      show('playing', recorderKept);
      sound.play().catch(() => show('done', recorderKept));
    } else void record();
  });
  again.addEventListener('click', () => void record());
  show('empty', isResting ? words.recorderResting : '');

  return {
    root,
    // The count goes up first, so that a microphone still to come and the sound that `stop` brings
    // are both recognised as unwanted.
    end() {
      press++;
      stop?.();
      forget();
    },
  };
}

function button(words: string, className: string): HTMLButtonElement {
  const made = part('button', className, words) as HTMLButtonElement;
  made.type = 'button';
  return made;
}

/**
 * Rounds to whole seconds before splitting them, so 119,600 ms becomes 120 seconds and "2:00", and
 * 65,000 ms becomes "1:05".
 */
function clock(ms: number): string {
  const seconds = Math.round(ms / 1000);
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}

/**
 * The selectors are as broad as `*`, `button` and `p`, so these styles must stay within a shadow
 * root or they would change the page around them. The mark on the main button follows `data-state`
 * alone.
 */
const CSS = `
* { box-sizing: border-box; }
.box { display: grid; gap: 8px; max-width: 420px; margin-block: 12px; padding: 12px; border: 1px solid color-mix(in srgb, currentColor 25%, transparent); border-radius: 14px; font: 15px/1.5 Inter, system-ui, sans-serif; }
.row { display: flex; flex-wrap: wrap; gap: 8px; align-items: center; }
button { min-height: 40px; padding: 6px 16px; border: 1px solid color-mix(in srgb, currentColor 35%, transparent); border-radius: 999px; background: none; color: inherit; font: inherit; font-weight: 600; cursor: pointer; }
button:hover:enabled { background: color-mix(in srgb, currentColor 8%, transparent); }
button:disabled { opacity: .6; cursor: default; }
button[hidden] { display: none; }
button:focus-visible { outline: 2px solid #0f766e; outline-offset: 2px; }
.main { border-color: transparent; background: #0f766e; color: #fff; }
.main:hover:enabled { background: #0b5c56; }
.main::before { display: inline-block; width: 10px; height: 10px; margin-inline-end: 8px; border-radius: 50%; background: currentColor; content: ""; }
[data-state=recording] .main { background: #b3291f; }
[data-state=recording] .main::before { border-radius: 2px; animation: pulse 1s ease-in-out infinite alternate; }
[data-state=done] .main::before { border-radius: 0; clip-path: polygon(0 0, 100% 50%, 0 100%); }
[data-state=playing] .main::before { border-radius: 0; background: linear-gradient(90deg, currentColor 35%, #0000 35% 65%, currentColor 65%); }
.time { font-variant-numeric: tabular-nums; opacity: .8; }
p { margin: 0; font-size: 13px; opacity: .8; }
p:empty { display: none; }
@keyframes pulse { to { opacity: .4; } }
@media (prefers-reduced-motion: reduce) { .main::before { animation: none !important; } }
`;
