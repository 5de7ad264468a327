// The player's buttons, its time line and its keys.
import type { MotionPlayer } from '#shared/motion/explainer/dom/player-api.ts';
import { readerWords } from '#shared/page/dom/reader-words.ts';
import { PLAYER_WORDS } from '#shared/page/reader-words.ts';
import { drawing, make } from './elements.ts';

export interface Controls {
  /** To be called when the time or the state has changed. */
  update(): void;
}

/**
 * The buttons write both added fields straight onto the player; update() only reads them.
 */
type Played = MotionPlayer & { speed: number; captions: boolean };

const SPEEDS = [1, 1.25, 1.5, 0.75];

/**
 * The listeners change the player and leave the look of the buttons to update(). Only the speed
 * button calls it by itself; after the others the caller has to, or a button goes on showing the
 * old state.
 */
export function addControls(player: Played): Controls {
  const { root, duration } = player;
  let words = PLAYER_WORDS;
  const play = button('play');
  const big = button('start');
  const voice = button('voice');
  const captions = button('captions');
  const speed = button('speed');
  const full = button('full');
  const clock = make('span', 'lxm-clock');
  const line = make('input', 'lxm-line') as HTMLInputElement;
  // The bounds come before the first value that update() writes: a range input keeps its value
  // between them, and without a maximum that would be 100.
  Object.assign(line, { type: 'range', min: '0', max: String(duration), step: '0.1' });
  const bar = make('div', 'lxm-bar', play, line, clock, voice, captions, speed, full);
  // The voice button shows only if at least one scene has audio other than 'live'.
  if (!player.script.scenes.some(({ audio }) => audio && audio !== 'live')) voice.hidden = true;
  if (!document.fullscreenEnabled) full.hidden = true;
  root.append(big, bar);
  // Makes the root focusable, so that it can receive the keys below without a button in focus.
  root.tabIndex = 0;

  const toggle = () => (player.playing ? player.pause() : player.play());
  const toggleVoice = () => {
    player.voice = !player.voice;
    player.render(player.t);
  };
  const toggleCaptions = () => {
    player.captions = !player.captions;
    player.render(player.t);
  };
  const toggleFull = () => {
    // Leaves full screen whichever element holds it. A refused request is swallowed, as it would
    // otherwise surface as an unhandled rejection.
    if (document.fullscreenElement) void document.exitFullscreen();
    else void root.requestFullscreen().catch(() => {});
  };
  big.addEventListener('click', toggle);
  play.addEventListener('click', toggle);
  voice.addEventListener('click', toggleVoice);
  captions.addEventListener('click', toggleCaptions);
  full.addEventListener('click', toggleFull);
  speed.addEventListener('click', () => {
    // Goes round the list: 0.75 at index 3 leads to 4 % 4 = 0, which is 1. A speed that is not
    // listed has index -1 and so also leads to 1.
    player.speed = SPEEDS[(SPEEDS.indexOf(player.speed) + 1) % SPEEDS.length]!;
    update();
  });
  line.addEventListener('input', () => player.seek(Number(line.value)));
  // Buttons and links inside the stage, such as the answers of a question, keep their click to
  // themselves.
  root.querySelector('.lxm-stage')?.addEventListener('click', ({ target }) => {
    if (!(target as Element).closest('button, a')) toggle();
  });
  const keys: Record<string, () => void> = {
    ' ': toggle,
    k: toggle,
    m: toggleVoice,
    c: toggleCaptions,
    f: toggleFull,
    ArrowLeft: () => player.seek(player.t - 5),
    ArrowRight: () => player.seek(player.t + 5),
    Home: () => player.seek(0),
    End: () => player.seek(duration),
  };
  root.addEventListener('keydown', (event) => {
    const { key, target, ctrlKey, metaKey, altKey } = event;
    // A focused button already turns the space key into a click, so handling it here too would act
    // twice. The time line keeps all its keys, because arrows, Home and End move a range input
    // natively.
    const isButton = (target as Element).matches('button, input') && (key === ' ' || target === line);
    // Combinations such as Ctrl+C stay with the browser, and so does any key that isn't listed:
    // the default is prevented only after this check.
    if (isButton || ctrlKey || metaKey || altKey || !Object.hasOwn(keys, key)) return;
    event.preventDefault();
    keys[key]!();
  });

  function update(): void {
    // While the reader holds the line in a paused player, its value is left as they put it. During
    // playback it follows the time even when focused.
    if (document.activeElement !== line || player.playing) line.value = String(player.t);
    line.style.setProperty('--lxm-done', `${(player.t / duration) * 100}%`);
    const time = `${clockOf(player.t)} / ${clockOf(duration)}`;
    if (clock.textContent !== time) clock.textContent = time;
    line.setAttribute('aria-valuetext', time);
    if (player.playing) show(play, PAUSE, words.playerPause);
    else show(play, PLAY, words.playerPlay);
    if (player.voice) show(voice, VOICE, words.playerMute);
    else show(voice, MUTED, words.playerVoice);
    show(captions, CAPTIONS, player.captions ? words.playerNoCaptions : words.playerCaptions);
    captions.setAttribute('aria-pressed', String(player.captions));
    const rate = `${player.speed}×`;
    if (speed.textContent !== rate) speed.textContent = rate;
  }

  /** What is called the same all the time. */
  function name(): void {
    show(big, PLAY, words.playerPlay);
    show(full, FULL, words.playerFull);
    speed.ariaLabel = words.playerSpeed;
    line.ariaLabel = words.playerPosition;
  }

  name();
  update();
  // The player starts with the default words and is named again once the reader's words are there.
  // The second update() is needed for the buttons whose label depends on the state.
  void readerWords(root, PLAYER_WORDS).then((said) => {
    words = said.words;
    name();
    update();
  });
  return { update };
}

function button(name: string): HTMLButtonElement {
  const el = make('button', `lxm-button lxm-${name}`) as HTMLButtonElement;
  el.type = 'button';
  el.setAttribute('data-lxm-control', name);
  return el;
}

/**
 * The label also serves as the key for the drawing: with an unchanged label nothing is redrawn,
 * which keeps frequent updates cheap. Two states of one button with different shapes therefore
 * need different labels.
 */
function show(el: HTMLElement, shape: string, label: string): void {
  if (el.dataset.shows === label) return;
  el.dataset.shows = label;
  el.setAttribute('aria-label', label);
  el.title = label;
  el.replaceChildren(drawing(`<svg viewBox="0 0 24 24" aria-hidden="true">${shape}</svg>`)!);
}

/**
 * 75.9 seconds give 1:15. There are no hours: 3600 seconds give 60:00.
 */
function clockOf(seconds: number): string {
  const whole = Math.floor(seconds);
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`;
}

/**
 * The shapes are drawn in a box of 24 by 24. Play and pause bring their own fill; the others leave
 * fill and stroke to the style sheet.
 */
const PLAY = '<path d="M7 4.5v15l12.5-7.5z" fill="currentColor"/>';
const PAUSE = '<path d="M6 4.5h4.2v15H6zM13.8 4.5H18v15h-4.2z" fill="currentColor"/>';
const VOICE =
  '<path d="M4 9.5v5h3.6L12 18.6V5.4L7.6 9.5zM15.5 8.8a4.6 4.6 0 0 1 0 6.4M18 6.2a8.2 8.2 0 0 1 0 11.6"/>';
const MUTED = '<path d="M4 9.5v5h3.6L12 18.6V5.4L7.6 9.5zM16 9.5l5 5M21 9.5l-5 5"/>';
const CAPTIONS = '<path d="M3.5 5.5h17v13h-17zM10.5 10.6a2 2 0 1 0 0 2.8M17 10.6a2 2 0 1 0 0 2.8"/>';
const FULL = '<path d="M4 9V4h5M20 9V4h-5M4 15v5h5M20 15v5h-5"/>';
