// One event is open at a time. The buttons and the arrow keys go through time, a press opens any of them.

const rail = one('.lxx-rail');
const slider = one('.lxx-slider');
const events = all('[data-ev]');
let now = 0;

// A wide card shows the events side by side, but not on paper.
rail.style.setProperty('--n', events.length);
rail.classList.add('is-flat');
on(window, 'beforeprint', () => rail.classList.remove('is-flat'));
on(window, 'afterprint', () => rail.classList.add('is-flat'));

const placeSlider = () => {
  const [node, from] = [one('.lxx-node', events[now]).getBoundingClientRect(), rail.getBoundingClientRect()];
  const scale = zoom();
  const x = (node.left + node.width / 2 - from.left) / scale + rail.scrollLeft - slider.offsetWidth / 2;
  const y = (node.top + node.height / 2 - from.top) / scale - slider.offsetHeight / 2;
  slider.style.translate = `${x}px ${y}px`;
  slider.classList.add('is-set');
};

const open = (to, isFirst = false) => {
  now = Math.min(events.length - 1, Math.max(0, to));
  events.forEach((event, i) => {
    event.classList.toggle('is-on', i === now);
    event.classList.toggle('is-past', i < now);
    one('.lxx-evbtn', event).setAttribute('aria-expanded', String(i === now));
  });
  part('count').textContent = `${now + 1} / ${events.length}`;
  part('prev').setAttribute('aria-disabled', String(now === 0));
  part('next').setAttribute('aria-disabled', String(now === events.length - 1));
  placeSlider();
  if (isFirst) return;
  const head = one('.lxx-evbtn', events[now]);
  rail.scrollTo({
    left: head.offsetLeft - (rail.clientWidth - head.offsetWidth) / 2,
    behavior: calm() ? 'auto' : 'smooth',
  });
  say(`${textOf(head)}. ${textOf(one('.lxx-detail', events[now]))}`);
  if (events.length === now + 1) buddy('party');
  else buddy('hop');
};

// The focus goes along when it was on an event.
const step = (by) => {
  if (!events[now + by]) return false;
  const hadFocus = events[now].contains(document.activeElement);
  open(now + by);
  if (hadFocus) one('.lxx-evbtn', events[now]).focus({ preventScroll: true });
  return true;
};

onPress('[data-ev] .lxx-evbtn', (head) => open(events.indexOf(head.closest('[data-ev]'))));
onPress('[id$="-prev"]', () => step(-1));
onPress('[id$="-next"]', () => step(1));

onKey((key) => {
  if (key === AHEAD || key === 'ArrowDown') return step(1);
  if (key === BACK || key === 'ArrowUp') return step(-1);
  if (key === 'Home') return step(-now);
  if (key === 'End') return step(events.length - 1 - now);
  return false;
});

open(0, true);
onResize(rail, placeSlider);
// The details of a narrow card open slowly, and move what is below them.
on(rail, 'transitionend', (event) => event.target.matches('.lxx-detail') && placeSlider());
