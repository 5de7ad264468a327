// A press puts a card on the next free place of the path, a drag on any. It stays where it is right; otherwise it goes
// back to the hand and costs a life.

const path = one('.lxx-path');
const hand = one('.lxx-hand');
const slots = all('.lxx-slot');
const cards = all('.lxx-pc', board);
const cardOn = (slot) => one('.lxx-pc', slot);
const inHand = () => cards.filter((card) => hand.contains(card));
const next = () => slots.find((slot) => !cardOn(slot));

const layOut = () => {
  cards.sort((a, b) => a.dataset.i - b.dataset.i);
  for (const card of cards) {
    card.classList.remove('is-good', 'is-drag', 'is-shown');
    card.removeAttribute('aria-disabled');
    card.removeAttribute('tabindex');
    card.style.translate = '';
  }
  // Where chance allows it, no card lies at its own place in the hand.
  let order = mixed(cards);
  for (let tries = 0; tries < 40 && order.some((card, i) => card === cards[i]); tries++) order = mixed(cards);
  hand.append(...order);
  showPath();
};

const showPath = () => {
  const free = next();
  for (const slot of slots) {
    slot.classList.toggle('is-next', slot === free);
    slot.classList.remove('is-over');
  }
  const middle = (slot) => slot.offsetTop + slot.offsetHeight / 2;
  const [first, last] = [slots[0], slots.at(-1)].map(middle);
  path.style.setProperty('--from', `${first}px`);
  path.style.setProperty('--to', `${path.offsetHeight - last}px`);
  // As far as the last place before the first gap.
  const at = free ? slots.indexOf(free) - 1 : slots.length - 1;
  path.style.setProperty('--walked', at < 1 ? 0 : (middle(slots[at]) - first) / (last - first || 1));
};

const lay = (card, slot) => {
  glide(cards, () => {
    card.style.translate = '';
    slot.append(card);
  });
  card.setAttribute('aria-disabled', 'true');
  card.tabIndex = -1;
};

// Two steps can have the same words: each is right on both places.
const belongs = (card, slot) =>
  textOf(card) === textOf(cards.find((each) => each.dataset.i === slot.dataset.slot));

const play = (card, slot) => {
  if (game.isOver || isOut() || !slot || cardOn(slot) || !hand.contains(card)) return;
  const place = `${slots.indexOf(slot) + 1}`;
  if (belongs(card, slot)) {
    const hadFocus = document.activeElement === card;
    const after = inHand().indexOf(card);
    lay(card, slot);
    card.classList.add('is-good');
    gain(card);
    showPath();
    say(`Right. ${place}: ${textOf(card)}`);
    const rest = all('.lxx-pc', hand);
    if (hadFocus) (rest[after] ?? rest.at(-1) ?? root).focus({ preventScroll: true });
    if (!rest.length) later(900, () => finish(game.lives));
    return;
  }
  glide([card], () => {
    card.style.translate = '';
  });
  const right = slots.findIndex((each) => !cardOn(each) && belongs(card, each));
  lose(card, `${right + 1}.`, textOf(card));
  say(`Wrong: ${textOf(card)}`);
  if (isOut()) later(700, showOrder);
};

// Before the end everything is shown in its place.
const showOrder = () => {
  for (const card of inHand())
    lay(
      card,
      slots.find((slot) => !cardOn(slot) && belongs(card, slot)),
    );
  showPath();
  later(1800, () => finish(0));
};

onPress('.lxx-hand .lxx-pc', (card) => play(card, next()));
onKey((key, target) => {
  const order = all('.lxx-pc', hand);
  const at = order.indexOf(target);
  const way = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 }[key];
  if (!way || at < 0) return false;
  order[at + way]?.focus();
  return true;
});

const slotAt = (event) =>
  document.elementsFromPoint(event.clientX, event.clientY).find((el) => slots.includes(el) && !cardOn(el)) ??
  null;

drags('.lxx-hand .lxx-pc', {
  grab(card) {
    if (game.isOver || isOut()) return false;
    card.classList.add('is-drag');
    return true;
  },
  move(card, x, y, event) {
    card.style.translate = `${x}px ${y}px`;
    const over = slotAt(event);
    for (const slot of slots) slot.classList.toggle('is-over', slot === over);
  },
  drop(card, event) {
    const slot = event && slotAt(event);
    card.classList.remove('is-drag');
    for (const each of slots) each.classList.remove('is-over');
    if (slot) play(card, slot);
    else {
      glide([card], () => {
        card.style.translate = '';
      });
    }
  },
});

startGame(cards.length, layOut);
onResize(path, showPath);
