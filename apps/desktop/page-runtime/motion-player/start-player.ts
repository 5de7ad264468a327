// Installs the motion player as `window.LXMotion`, and plays the explainer of a page that is one. While such a page is being
// edited it rests: the page shows its cards.

import { motionRoot } from '#shared/motion/dom/motion-page.ts';
import type { MotionPlayer, MotionPlayerApi } from '#shared/motion/explainer/dom/player-api.ts';
import { scriptFromPage } from '#shared/motion/explainer/dom/script-from-page.ts';
import { narrationHash } from '#shared/motion/explainer/narration-hash.ts';
import { pageColours } from '#shared/motion/explainer/themes.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { mount, releasePlayer } from './player.ts';

const api: MotionPlayerApi = { __v1: true, mount, scriptFromPage, narrationHash, releasePlayer };
const host = window as { LXMotion?: MotionPlayerApi };

if (!host.LXMotion?.__v1) {
  host.LXMotion = api;
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', playPage);
  else playPage();
}

/** A page that is only watched has nothing else that passes on what its player says. */
function tellWhoeverShowsIt(player: MotionPlayer): void {
  const tellPage = player._emit;
  player._emit = (event, extra = {}) => {
    tellPage(event, extra);
    if (parent !== window) parent.postMessage({ source: 'lx-motion', type: event, ...extra }, '*');
  };
}

function playPage(): void {
  const root = motionRoot(document);
  if (!root || new URLSearchParams(location.search).get('mode') === 'edit') return;
  const place = document.createElement('div');
  place.className = 'lxm-place';
  place.setAttribute(OVERLAY_ATTR, '');
  try {
    root.prepend(place);
    const script = scriptFromPage(root);
    const player = mount(place, script, { audioBase: document.baseURI });
    for (const [name, colour] of pageColours(script.theme)) document.body.style.setProperty(name, colour);
    root.classList.add('lxm-plays');
    tellWhoeverShowsIt(player);
    addEventListener('message', ({ data }) => {
      if (data?.source === 'lx-motion-host' && data.type === 'play') player.play();
    });
    void player.ready.then(() => parent.postMessage({ source: 'lx-motion', type: 'ready' }, '*'));
  } catch {
    // The cards tell the same.
    place.remove();
  }
}
