// Two cards are turned over. When they belong together they stay open, otherwise they are turned back; the next press
// doesn't wait for that.

const cards = all('.lxx-mc');
const faceOf = (card) => one('.lxx-mface', card);
const isFound = (card) => card.classList.contains('is-good');
/**
 * The one or two cards turned up but not yet matched. It is replaced, not emptied, when a turn is
 * over, so a timer can tell by identity whether its pair is still the open one.
 */
let open = [];
let misses = 0;

const turn = (card, isUp) => {
  card.classList.toggle('is-up', isUp);
  card.setAttribute('aria-pressed', String(isUp));
  const name = `Card ${cards.indexOf(card) + 1}`;
  card.setAttribute('aria-label', isUp ? `${name}: ${textOf(faceOf(card))}` : name);
};

const layOut = () => {
  // A saved copy has its cards in the order of its last game; sorting gives the mixing the same
  // start each time.
  cards.sort((a, b) => a.dataset.k - b.dataset.k || (a.dataset.side < b.dataset.side ? -1 : 1));
  // Changed in place, then appended in that order, so that card names and arrow keys follow what
  // is seen.
  cards.splice(0, cards.length, ...mixed(cards));
  board.append(...cards);
  open = [];
  misses = 0;
  for (const card of cards) {
    card.classList.remove('is-good');
    turn(card, false);
  }
};

const turnBack = () => {
  for (const card of open) turn(card, false);
  open = [];
};

const press = (card) => {
  if (isFound(card) || game.isOver) return;
  // A third press closes the two at once. This comes before the check below, so one of those two
  // can be opened again straight away.
  if (open.length === 2) turnBack();
  if (open.includes(card)) return;
  turn(card, true);
  open.push(card);
  sound('turn');
  if (open.length < 2) {
    say(textOf(faceOf(card)));
    return;
  }
  const pair = open;
  const words = pair.map((each) => textOf(faceOf(each))).join(' – ');
  if (pair[0].dataset.k === pair[1].dataset.k) {
    open = [];
    for (const each of pair) each.classList.add('is-good');
    later(260, () => {
      for (const each of pair) animate(each, { scale: [1, 1.07, 1] }, { duration: 320 });
    });
    gain(card);
    say(`${words}. ${textOf(part('prog'))}`);
    // `gain` has already counted this pair. Each true comparison takes a star: with 6 pairs, 6
    // misses leave three stars, 7 leave two and 13 leave one.
    if (game.done === game.total)
      later(1100, () => finish(3 - (misses > game.total) - (misses > 2 * game.total)));
  } else {
    misses++;
    // Done here because `lose` isn't called: a miss costs no life and isn't listed at the end.
    game.streak = 0;
    showCounts();
    say(`${words}. No pair`);
    later(520, () => {
      for (const each of pair) if (open === pair) shake(each);
    });
    // Does nothing if a further press has already turned them back.
    later(1500, () => open === pair && turnBack());
  }
};

onPress('.lxx-mc', press);
onKey((key, target) => {
  const at = cards.indexOf(target);
  if (at < 0) return false;
  if (key === 'Enter' || key === ' ') {
    press(target);
    return true;
  }
  // Counts the cards level with the first, so up and down follow the columns as laid out: with 4,
  // down from the second card leads to the sixth.
  const columns = cards.filter((card) => card.offsetTop === cards[0].offsetTop).length;
  const way = {
    ArrowLeft: -1,
    ArrowRight: 1,
    ArrowUp: -columns,
    ArrowDown: columns,
  }[key];
  if (!way) return false;
  cards[at + way]?.focus();
  return true;
});

// Long words get a smaller size before they are broken.
const fitWords = () => {
  const isFull = ({ scrollWidth, clientWidth, scrollHeight, clientHeight }) =>
    scrollWidth > clientWidth + 1 || scrollHeight > clientHeight + 1;
  // Stops at the largest size that fits and leaves it set; if none does, 0.72 stays.
  const fits = (face) =>
    [1.12, 1, 0.9, 0.8, 0.72].some((size) => {
      face.style.fontSize = `${size}em`;
      return !isFull(face);
    });
  const faces = cards.map(faceOf);
  for (const face of faces) face.style.overflowWrap = '';
  board.classList.remove('is-wide');
  if (faces.every(fits)) return;
  board.classList.add('is-wide');
  // `every` stopped at the first face that failed, so all are measured again in the wide layout,
  // and only those still too full may break words.
  for (const face of faces) if (!fits(face)) face.style.overflowWrap = 'anywhere';
};

startGame(cards.length / 2, layOut);
onResize(board, fitWords);
on(document.fonts, 'loadingdone', fitWords);
