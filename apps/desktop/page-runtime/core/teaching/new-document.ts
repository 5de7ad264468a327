/** Plays the hints in a document that is still blank, in the person's language, until something is written. */
import { __EDITOR_MODE_DETECT__ } from '../frame/frame-state.ts';
import { i18n } from '../frame/frame-strings.ts';
import { onHostMessage } from '../frame/host-link.ts';
import { prefersReducedMotion } from '../frame/reduced-motion.ts';
import { paintDocHintCss } from '../frame/shell-settings.ts';
import { createDocHintPlayer, type DocHintPlayer } from './document-hints.ts';

/** Must run after the shell's settings are installed: their texts are played here. */
export function installDocumentHints(): void {
  onHostMessage('doc:configure', ({ enabled }) => {
    if (!enabled) return;
    if (hasStrings) playDocumentHints();
    else player?.hold();
  });
  onHostMessage('set-i18n', () => {
    hasStrings = true;
    playDocumentHints();
  });
  document.addEventListener('input', () => player?.finish(), true);
  player = createDocHintPlayer({
    paint: paintDocHintCss,
    reduced: prefersReducedMotion,
    blank: isBlankDocument,
  });
}

/** Plays them again when the texts have changed. */
export function playDocumentHints(): void {
  if (!__EDITOR_MODE_DETECT__ || !document.querySelector('[data-lx-doc-tab]')) return;
  player?.words({ title: i18n('docHints.title'), lines: i18n('docHints.lines').split('\n') });
}

let player: DocHintPlayer | null = null;
let hasStrings = false;

function isBlankDocument(): boolean {
  const tabs = [...document.querySelectorAll('[data-lx-doc-tab]')];
  return (
    tabs.length > 0 && tabs.every((tab) => !/\S/.test(tab.textContent ?? '') && !tab.querySelector(CONTENT))
  );
}

const CONTENT = 'img, svg, video, audio, iframe, table, canvas, [data-lx-object]';
