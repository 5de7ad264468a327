// biome-ignore-all lint/correctness/noUnusedVariables: the scripts that follow use them.
// What the scripts of all played blocks and games can use. `root` is the element itself. Everything here ends when the
// element's script runs again, so always listen with `on`, wait with `after` and listen to keys with `onKey`.

root.lxxEnd?.();
const life = new AbortController();
root.lxxEnd = () => life.abort();

const young = root.dataset.audience === 'young-children';
// The part with the id "R-name". Ids are looked up inside the root: a copy of the element may stand beside it.
const part = (name) => root.querySelector(`[id="__R__-${name}"]`);
const one = (selector, within = root) => within.querySelector(selector);
const all = (selector, within = root) => [...within.querySelectorAll(selector)];
const textOf = (el) => (el?.textContent ?? '').replace(/\s+/g, ' ').trim();
// The arrow keys of the direction in which the page is read, and against it.
const [AHEAD, BACK] =
  getComputedStyle(root).direction === 'rtl' ? ['ArrowLeft', 'ArrowRight'] : ['ArrowRight', 'ArrowLeft'];
const calm = () => matchMedia('(prefers-reduced-motion: reduce)').matches;

const on = (target, types, run, options) => {
  for (const type of types.split(' ')) target?.addEventListener(type, run, { signal: life.signal, ...options });
};

const atEnd = (run) => life.signal.addEventListener('abort', run);

// Runs later, unless the play ends or the answered function is called first.
const after = (ms, run) => {
  const timer = setTimeout(() => life.signal.aborted || run(), ms);
  return () => clearTimeout(timer);
};

// While the inside is being edited, presses on the pieces belong to the editor; the buttons of the bar still work.
const edited = () => root.closest('[data-lxp-play-edit]') !== null;
const onPress = (selector, run) =>
  on(root, 'click', (event) => {
    const el = event.target.closest(selector);
    if (!el || !root.contains(el) || el.getAttribute('aria-disabled') === 'true') return;
    if (!edited() || el.matches('.lxx-btn')) run(el, event);
  });

// The keys pressed while the focus is in the element. A key that `run` answers true for does nothing else on the page.
// Typing and the shortcuts of the program are never offered.
const onKey = (run) =>
  on(root, 'keydown', (event) => {
    if (event.defaultPrevented || event.ctrlKey || event.metaKey || event.altKey) return;
    if (event.target.isContentEditable || event.target.matches('input, textarea, select')) return;
    if (!run(event.key, event.target, event)) return;
    event.preventDefault();
    event.stopPropagation();
  });

// Says it to those who listen instead of looking, also when it is the same as before.
const say = (text) => {
  const live = part('live');
  if (live) live.textContent = live.textContent === text ? `${text}\u00a0` : text;
};

// Moves an element for a moment. Who asked for less motion sees only the end of it.
const animate = (el, frames, options) => {
  if (!el?.animate || calm()) return null;
  const easing = getComputedStyle(root)
    .getPropertyValue(options.pop ? '--lxx-pop' : '--lxx-ease')
    .trim();
  return el.animate(frames, { easing: easing || 'ease', ...options });
};

// The same things in another order than their own; of two things always the other order.
const mixed = (things) => {
  const order = [...things];
  for (let tries = 0; tries < 20 && order.length > 1; tries++) {
    for (let i = order.length - 1; i > 0; i--) {
      const other = Math.floor(Math.random() * (i + 1));
      [order[i], order[other]] = [order[other], order[i]];
    }
    if (order.some((thing, i) => thing !== things[i])) break;
  }
  if (order.length > 1 && order.every((thing, i) => thing === things[i])) order.reverse();
  return order;
};

// A slide can be shown larger or smaller than it is laid out.
const zoom = () => root.getBoundingClientRect().width / root.offsetWidth || 1;

// Changes the places of elements, and lets them glide from where they were.
const glide = (elements, change, ms = 260) => {
  const from = new Map(elements.map((el) => [el, el.getBoundingClientRect()]));
  change();
  const scale = zoom();
  for (const [el, was] of from) {
    const is = el.getBoundingClientRect();
    const [x, y] = [(was.left - is.left) / scale, (was.top - is.top) / scale];
    if (Math.abs(x) + Math.abs(y) > 1) {
      animate(el, [{ translate: `${x}px ${y}px` }, { translate: '0 0' }], { duration: ms });
    }
  }
};

// Drags of what `selector` names, by mouse, pen or finger. A press that doesn't move stays a click.
// `grab(el, event)` begins a drag and may refuse it with false. `move(el, x, y, event)` gets how far the element is from
// its place; `drop(el, event)` ends the drag, without an event when it was broken off.
const drags = (selector, { grab, move, drop }) => {
  let press = null;
  const finish = (event) => {
    const { el, moving } = press;
    press = null;
    if (!moving) return;
    drop(el, event);
    if (!event) return;
    // The click that follows belongs to the drag, but not that of a key.
    const swallow = (click) => {
      if (!click.detail) return;
      click.preventDefault();
      click.stopPropagation();
    };
    root.addEventListener('click', swallow, { capture: true, once: true });
    setTimeout(() => root.removeEventListener('click', swallow, true));
  };
  on(root, 'pointerdown', (event) => {
    const el = event.target.closest(selector);
    if (press || event.button || !event.isPrimary || !el || !root.contains(el) || el.disabled) return;
    if (edited()) return;
    press = { el, id: event.pointerId, x: event.clientX, y: event.clientY, moving: false };
  });
  // Nothing around it is marked or dragged along.
  on(document, 'selectstart dragstart', (event) => press && event.preventDefault());
  on(window, 'pointermove', (event) => {
    if (event.pointerId !== press?.id) return;
    const [x, y] = [event.clientX - press.x, event.clientY - press.y];
    if (!press.moving) {
      if (Math.hypot(x, y) < 6) return;
      if (grab(press.el, event) === false) {
        press = null;
        return;
      }
      press.moving = true;
      root.setPointerCapture?.(event.pointerId);
    }
    const scale = zoom();
    move(press.el, x / scale, y / scale, event);
  });
  // The browser would take a quick drag for a fling, and swallow the tap that follows it.
  on(root, 'touchmove', (event) => press?.moving && event.cancelable && event.preventDefault(), {
    passive: false,
  });
  on(window, 'pointerup', (event) => event.pointerId === press?.id && finish(event));
  on(window, 'pointercancel', (event) => event.pointerId === press?.id && finish());
  on(window, 'keydown', (event) => event.key === 'Escape' && press?.moving && finish());
  atEnd(() => press && finish());
};

// A finger that plays on a slide doesn't turn it.
on(root, 'touchstart', (event) => event.target.closest('button, [role="button"]') && event.stopPropagation(), {
  passive: true,
});

// The figure beside the title plays along: "hop", "nod", "shake" or "party".
const buddy = (move) => {
  const figure = one('.lxx-buddy');
  if (!figure) return;
  figure.classList.remove('is-hop', 'is-nod', 'is-shake', 'is-party');
  void figure.offsetWidth;
  figure.classList.add(`is-${move}`);
};

const onResize = (el, run) => {
  const sizes = new ResizeObserver(run);
  sizes.observe(el);
  atEnd(() => sizes.disconnect());
};

// On a slide everything is made as large as its box allows.
const isOnSlide = root.dataset.surface === 'deck';
const isWithinBox = () =>
  root.scrollHeight <= root.clientHeight + 1 && root.scrollWidth <= root.clientWidth + 1;
const fillBox = (isWithin = isWithinBox) => {
  if (!isOnSlide || !root.offsetHeight) return;
  const fits = (size) => {
    root.style.setProperty('--lxx-fit', size);
    return isWithin();
  };
  let [small, large] = [0.4, 1.3];
  if (fits(large)) return;
  for (let step = 0; step < 6; step++) {
    const middle = (small + large) / 2;
    if (fits(middle)) small = middle;
    else large = middle;
  }
  fits(small);
};
onResize(root, () => fillBox());
on(document.fonts, 'loadingdone', () => fillBox());

// What grows while it is played or edited still leaves room for the buttons. Pieces that are on their way count where
// they belong.
if (isOnSlide) {
  const hasRoom = () => {
    const end = root.clientHeight - Number.parseFloat(getComputedStyle(root).paddingBottom);
    return [...root.children].every((el) => !el.offsetHeight || el.offsetTop + el.offsetHeight <= end + 1);
  };
  const changes = new MutationObserver(() => hasRoom() || fillBox(hasRoom));
  changes.observe(root, { subtree: true, childList: true, characterData: true, attributeFilter: ['class'] });
  atEnd(() => changes.disconnect());
}
