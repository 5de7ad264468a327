// Cards are turned by a press, and changed by the buttons, the arrow keys or a swipe. The bar below them fills with the
// cards whose back has been seen.

const deck = one('.lxx-deck');
const progress = one('.lxx-progress');
/**
 * Holds the card elements themselves, so turning the same card twice counts once, and a new order
 * of `cards` wouldn't disturb it.
 */
const seen = new Set();
let cards = all('[data-card]');
let now = 0;

const turn = (card, toBack) => {
  card.classList.toggle('is-turned', toBack);
  card.setAttribute('aria-pressed', String(toBack));
  one('.lxx-front', card).toggleAttribute('aria-hidden', toBack);
  // The face turned away is hidden from assistive technology with the explicit value 'true', and
  // the other one loses the attribute, so one face can be read at a time.
  for (const [face, isHidden] of [
    ['.lxx-front', toBack],
    ['.lxx-back', !toBack],
  ]) {
    if (isHidden) one(face, card).setAttribute('aria-hidden', 'true');
    else one(face, card).removeAttribute('aria-hidden');
  }
};

const turnCurrent = () => {
  const card = cards[now];
  const toBack = !card.classList.contains('is-turned');
  turn(card, toBack);
  say(textOf(one(toBack ? '.lxx-back' : '.lxx-front', card)));
  if (toBack) noteSeen(card);
};

/**
 * Only the first sight of a back gets a reaction. With three cards the first two new backs give
 * 'hop' and the third gives 'party'; turning a seen card again changes nothing.
 */
const noteSeen = (card) => {
  const isNew = !seen.has(card);
  seen.add(card);
  showSeen();
  if (isNew) buddy(seen.size === cards.length ? 'party' : 'hop');
};

const showSeen = () => {
  one('span', progress).style.width = `${(100 * seen.size) / cards.length}%`;
  progress.classList.toggle('is-done', seen.size === cards.length);
};

// `way` is 1 or -1: from which side the card comes.
const show = (to, way = 0) => {
  // Must be read before `now` changes, because afterwards `cards[now]` is another card and the
  // focus would be left on the one that went away.
  const hadFocus = document.activeElement === cards[now];
  // Wraps at both ends: with three cards, -1 becomes 2 and 3 becomes 0.
  now = (to + cards.length) % cards.length;
  cards.forEach((card, i) => {
    card.classList.toggle('is-on', i === now);
    card.tabIndex = i === now ? 0 : -1;
    if (i === now) turn(card, false);
  });
  part('count').textContent = `${now + 1} / ${cards.length}`;
  if (!way) return;
  animate(cards[now], [{ opacity: 0, translate: `${way * 3}em 0`, rotate: `${way * 3}deg` }, {}], {
    duration: 280,
  });
  // Where the focus moves along, it lands on the new card; otherwise, as when a button was
  // pressed, the place and the front are spoken instead.
  if (hadFocus) cards[now].focus({ preventScroll: true });
  else say(`${now + 1} / ${cards.length}. ${textOf(one('.lxx-front', cards[now]))}`);
};

/**
 * Appending moves the existing elements, so the page keeps the same order as `cards`. The seen
 * cards are forgotten too, and the bar starts from nothing.
 */
const shuffle = () => {
  cards = mixed(cards);
  deck.append(...cards);
  seen.clear();
  showSeen();
  show(0, 1);
};

onPress('[data-card]', turnCurrent);
onPress('[id$="-flip"]', turnCurrent);
onPress('[id$="-prev"]', () => show(now - 1, -1));
onPress('[id$="-next"]', () => show(now + 1, 1));
onPress('[id$="-shuffle"]', shuffle);

onKey((key, target) => {
  if (key === AHEAD) show(now + 1, 1);
  else if (key === BACK) show(now - 1, -1);
  else if ((key === 'Enter' || key === ' ') && !target.closest('button')) turnCurrent();
  else return false;
  return true;
});

drags('[data-card]', {
  grab: () => cards.length > 1,
  move(card, x) {
    card.style.translate = `${x}px 0`;
    card.style.rotate = `${x / 40}deg`;
  },
  drop(card, event) {
    // Without an event the distance is 0, so the card glides back. Otherwise it is read from the
    // style that `move` set: '-80px 0' gives -80, which leads to the next card, coming from the
    // right.
    const x = event ? Number.parseFloat(card.style.translate) : 0;
    const settle = () => {
      card.style.translate = '';
      card.style.rotate = '';
    };
    if (Math.abs(x) < 56) {
      glide([card], settle);
      return;
    }
    settle();
    show(now - Math.sign(x), -Math.sign(x));
  },
});

showSeen();
show(0);
