// A piece is dragged to its place; or pressed, and then the place is pressed or reached with the arrow keys. What a
// check finds right stays where it is, and the others move around it.

const board = one('.lxx-ord');
const total = all('.lxx-pc', board).length;
let picked = null;

const pieces = () => all('.lxx-pc', board);
const isFast = (piece) => piece.classList.contains('is-locked');
const free = () => pieces().filter((piece) => !isFast(piece));

// Puts the pieces that can move into this order. `held` isn't taken out of the page meanwhile: it would lose the
// pointer and the focus.
const arrange = (order, held) => {
  const rest = [...order];
  const places = pieces().map((piece) => (isFast(piece) ? piece : rest.shift()));
  const at = places.indexOf(held);
  places.forEach((piece, i) => {
    if (i < at) held.before(piece);
    else if (i > at) board.append(piece);
  });
};

const moveTo = (piece, to) => {
  const order = free();
  const from = order.indexOf(piece);
  if (to < 0 || to >= order.length || to === from) return false;
  order.splice(from, 1);
  order.splice(to, 0, piece);
  glide(free(), () => arrange(order, piece));
  unmark();
  say(`${textOf(piece)}: ${pieces().indexOf(piece) + 1} / ${total}`);
  return true;
};

const unmark = () => {
  for (const piece of pieces()) piece.classList.remove('is-bad');
};

const pick = (piece) => {
  picked = piece;
  for (const each of pieces()) {
    each.classList.toggle('is-on', each === piece);
    each.setAttribute('aria-pressed', String(each === piece));
  }
};

const shuffle = () => {
  pick(null);
  for (const piece of pieces()) piece.classList.remove('is-good', 'is-bad', 'is-locked', 'is-drag');
  board.classList.remove('is-dragging');
  const right = pieces().sort((a, b) => a.dataset.i - b.dataset.i);
  arrange(mixed(right));
  part('check').disabled = false;
  hideResult();
};

const check = () => {
  pick(null);
  const wrong = pieces().filter((piece, i) => {
    const isGood = Number(piece.dataset.i) === i;
    piece.classList.toggle('is-good', isGood);
    piece.classList.toggle('is-locked', isGood);
    piece.classList.toggle('is-bad', !isGood);
    return !isGood;
  });
  part('check').disabled = !wrong.length;
  showResult(total - wrong.length, total, wrong);
};

onPress('.lxx-ord .lxx-pc', (piece) => {
  if (isFast(piece)) return;
  if (picked && picked !== piece) {
    const moved = picked;
    moveTo(moved, free().indexOf(piece));
    pick(null);
  } else pick(picked ? null : piece);
});
onPress('[id$="-reset"]', () => glide(pieces(), shuffle));
onPress('[id$="-check"]', check);

onKey((key, target) => {
  if (key === 'Escape' && picked) {
    pick(null);
    return true;
  }
  const way = { ArrowUp: -1, ArrowDown: 1 }[key];
  if (!way || !board.contains(target)) return false;
  if (picked) moveTo(picked, free().indexOf(picked) + way);
  else pieces()[pieces().indexOf(target) + way]?.focus();
  return true;
});

let grabbedAt = 0;
drags('.lxx-ord .lxx-pc', {
  grab(piece) {
    if (isFast(piece)) return false;
    pick(null);
    unmark();
    grabbedAt = piece.offsetTop;
    piece.classList.add('is-drag');
    board.classList.add('is-dragging');
    return true;
  },
  move(piece, _x, y) {
    const top = grabbedAt + y;
    const order = free();
    const at = order.indexOf(piece);
    const others = order.filter((other) => other !== piece);
    // Another one gives way when an edge of the dragged piece has passed its middle.
    const isAbove = (other) => {
      const middle = other.offsetTop + other.offsetHeight / 2;
      return order.indexOf(other) < at ? top > middle : top + piece.offsetHeight > middle;
    };
    const to = others.filter(isAbove).length;
    if (to !== at) {
      others.splice(to, 0, piece);
      glide(
        order.filter((other) => other !== piece),
        () => arrange(others, piece),
        180,
      );
    }
    piece.style.translate = `0 ${top - piece.offsetTop}px`;
  },
  drop(piece) {
    glide([piece], () => {
      piece.style.translate = '';
    });
    piece.classList.remove('is-drag');
    board.classList.remove('is-dragging');
    say(`${textOf(piece)}: ${pieces().indexOf(piece) + 1} / ${total}`);
  },
});

shuffle();
