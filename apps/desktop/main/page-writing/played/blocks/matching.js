// Two pieces are joined by pulling a wire from one to the other, or by pressing one and then the other. What a check
// finds right stays; the rest can be joined anew.

const field = one('.lxx-mt');
const wires = one('.lxx-wires');
const [left, right] = [one('[data-side="l"]'), one('[data-side="r"]')];
const pieces = all('.lxx-pc', field);
const total = pieces.length / 2;
/**
 * Each link is { left, right, toy }, and has `isGood` only once it has been checked. A piece is in
 * one link at most, which `join` sees to.
 */
let links = [];
let picked = null;

const isLeft = (piece) => left.contains(piece);
const linkOf = (piece) => links.find((link) => link.left === piece || link.right === piece);
/**
 * Only a link that a check found right holds its pieces fast; one that is unchecked or wrong can
 * still be replaced.
 */
const isFast = (piece) => linkOf(piece)?.isGood === true;

const begin = () => {
  links = [];
  pick(null);
  // `data-k` is the number of the pair, so both columns come out in the same order and partners
  // have the same index. The left column is shown like that, and only the right one is mixed.
  const ordered = (column) =>
    pieces.filter((piece) => column.contains(piece)).sort((a, b) => a.dataset.k - b.dataset.k);
  const [own, others] = [ordered(left), ordered(right)];
  // The tries are limited because a single pair can't be put anywhere but beside its partner, and
  // the loop would never end.
  let order = mixed(others);
  // No pair stands side by side, where chance allows it.
  for (let tries = 0; tries < 40 && order.some((piece, i) => piece === others[i]); tries++)
    order = mixed(others);
  left.append(...own);
  right.append(...order);
  hideResult();
  draw();
};

// Where a wire leaves a piece, in the pixels of the field.
const portOf = (piece) => {
  // Both rectangles are measured on the screen, where a zoomed page is larger or smaller. Dividing
  // the distance by the zoom gives the pixels that the wires are drawn in.
  const [port, from] = [one('.lxx-port', piece).getBoundingClientRect(), field.getBoundingClientRect()];
  const scale = zoom();
  return [(port.left + port.width / 2 - from.left) / scale, (port.top + port.height / 2 - from.top) / scale];
};

/**
 * The wire leaves and arrives level, and bends by at least 18 pixels so that a short one is still
 * curved. From 0,0 to 100,40 the bend is 50, which gives 'M0 0C50 0 50 40 100 40'.
 */
const curve = ([x1, y1], [x2, y2]) => {
  const bend = Math.max(18, Math.abs(x2 - x1) / 2) * Math.sign(x2 - x1 || 1);
  return `M${x1} ${y1}C${x1 + bend} ${y1} ${x2 - bend} ${y2} ${x2} ${y2}`;
};

const wire = (from, to, className, toy) => {
  const path = document.createElementNS('http://www.w3.org/2000/svg', 'path');
  path.setAttribute('d', curve(from, to));
  path.setAttribute('class', className);
  if (toy) path.style.setProperty('--toy', toy);
  wires.append(path);
};

const stateOf = (link) => (link.isGood === undefined ? '' : link.isGood ? 'is-good' : 'is-bad');

/**
 * Draws everything anew from `links`: the wires, the classes of the pieces, the count and the
 * Check button. Call it after each change to `links` or to the layout, since the ends of the wires
 * are measured here.
 */
const draw = () => {
  wires.replaceChildren();
  for (const piece of pieces) {
    const link = linkOf(piece);
    piece.classList.remove('is-linked', 'is-good', 'is-bad', 'is-over');
    if (!link) continue;
    piece.classList.add('is-linked');
    if (stateOf(link)) piece.classList.add(stateOf(link));
    piece.style.setProperty('--toy', link.toy);
  }
  for (const link of links) wire(portOf(link.left), portOf(link.right), stateOf(link), link.toy);
  if (part('prog')) part('prog').textContent = `${links.length} / ${total}`;
  // A check needs a wire for every pair, and is closed again once all of them are right.
  part('check').disabled = links.length < total || links.every((link) => link.isGood);
};

const pick = (piece) => {
  picked = piece;
  for (const each of pieces) {
    each.classList.toggle('is-on', each === piece);
    each.setAttribute('aria-pressed', String(each === piece));
  }
};

const join = (piece, other) => {
  const link = isLeft(piece) ? { left: piece, right: other } : { left: other, right: piece };
  // Both ends give up their old wires. If A–Y and B–X were wrong among four pairs, joining A–X
  // removes both and leaves three links, so Check waits until B has a wire too.
  links = links.filter((old) => old.left !== link.left && old.right !== link.right);
  // The colour follows the left piece and repeats after six: pieces 0 and 6 both get the first
  // one.
  link.toy = `var(--lxx-toy-${(Number(link.left.dataset.k) % 6) + 1})`;
  links.push(link);
  pick(null);
  draw();
  buddy('nod');
  say(`${textOf(link.left)} – ${textOf(link.right)}. ${links.length} / ${total}`);
};

const canJoin = (piece, other) =>
  piece && other && isLeft(piece) !== isLeft(other) && !isFast(piece) && !isFast(other);

const check = () => {
  // Partners share the same `data-k`. The verdict is kept on the link, so a wire that is joined
  // anew starts without one.
  for (const link of links) link.isGood = link.left.dataset.k === link.right.dataset.k;
  pick(null);
  draw();
  const wrong = links.filter((link) => !link.isGood);
  showResult(
    total - wrong.length,
    total,
    wrong.map((link) => link.left),
  );
};

onPress('.lxx-pc', (piece) => {
  if (isFast(piece)) return;
  if (canJoin(picked, piece)) join(picked, piece);
  else pick(picked === piece ? null : piece);
});
onPress('[id$="-reset"]', begin);
onPress('[id$="-check"]', check);

onKey((key, target) => {
  const column = target.closest('.lxx-col');
  if (key === 'Escape' && picked) {
    pick(null);
    return true;
  }
  if (!column) return false;
  // `here` is the column with the focus and `there` the opposite one, both in the order shown, so
  // a step across lands at the same height.
  const [here, there] = [column, column === left ? right : left].map((each) => all('.lxx-pc', each));
  const at = here.indexOf(target);
  const to = {
    ArrowUp: here[at - 1],
    ArrowDown: here[at + 1],
    [BACK]: column === right && there[at],
    [AHEAD]: column === left && there[at],
  }[key];
  // Past an end the target is undefined, and for a step across from the wrong side it is false.
  // Neither has a `focus`, so nothing happens.
  to?.focus?.();
  return key.startsWith('Arrow');
});

const pieceAt = (event) => document.elementFromPoint(event.clientX, event.clientY)?.closest('.lxx-pc');

drags('.lxx-mt .lxx-pc', {
  grab(piece) {
    if (isFast(piece)) return false;
    pick(piece);
    field.classList.add('is-pulling');
    return true;
  },
  move(piece, _x, _y, event) {
    const from = field.getBoundingClientRect();
    const scale = zoom();
    const target = pieceAt(event);
    const isTarget = canJoin(piece, target) && field.contains(target);
    for (const each of pieces) each.classList.toggle('is-over', isTarget && each === target);
    // The loose wire isn't in `links`. Each move replaces it, and `draw` clears it away after the
    // drop, whether or not the pieces were joined.
    one('.is-temp', wires)?.remove();
    // Over a piece that fits, the wire snaps to its port; elsewhere it ends at the pointer,
    // converted to field pixels as in `portOf`.
    const end = isTarget
      ? portOf(target)
      : [(event.clientX - from.left) / scale, (event.clientY - from.top) / scale];
    wire(portOf(piece), end, 'is-temp');
  },
  drop(piece, event) {
    field.classList.remove('is-pulling');
    const target = event && pieceAt(event);
    pick(null);
    if (field.contains(target) && canJoin(piece, target)) join(piece, target);
    else draw();
  },
});

// Has to stay below the functions: they are constants, and can't be used before their lines have
// run.
begin();
// The ends of the wires are measured, not tied to the pieces, so they must be drawn again when the
// field changes size.
onResize(field, draw);
