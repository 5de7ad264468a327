// What comes along is sent off by pressing its bin, by the bin's number, or dragged there. What went to a wrong bin
// comes again at the end.

const TIME = 9000;
/**
 * Their order on the page gives the number keys: 1 is the first bin.
 */
const bins = all('.lxx-bin');
const items = all('.lxx-item');
const nameOf = (bin) => textOf(one('.lxx-binname', bin));
/**
 * The things still to be sorted, the current one in front. A thing that isn't in it counts as
 * sorted.
 */
let line = [];
/**
 * True from a send until the next `show`, so that a second press can't send the next thing unseen.
 */
let isBusy = false;

const show = () => {
  const item = line[0];
  isBusy = false;
  for (const each of items) each.classList.toggle('is-on', each === item);
  one('.lxx-left').textContent = line.length > 1 ? `+${line.length - 1}` : '';
  if (!item) return;
  animate(item, [{ translate: '9em 0', opacity: 0 }, {}], { duration: 340 });
  animate(one('.lxx-rollers'), { backgroundPositionX: ['1.6em', '-4.8em'] }, { duration: 420 });
  const fuse = one('.lxx-fuse span');
  if (fuse) startClock(fuse, { translate: ['0 0', '-100% 0'] }, TIME);
};

const layOut = () => {
  // `mixed` promises an order other than the one it gets. Sorted by bin first, the things can't
  // come in exactly that grouped order.
  items.sort((a, b) => a.dataset.in - b.dataset.in);
  line = mixed(items);
  for (const item of items) {
    item.classList.remove('is-drag');
    item.style.translate = '';
  }
  for (const bin of bins) {
    bin.classList.remove('is-over', 'is-bad');
    one('.lxx-bincount', bin).textContent = '0';
  }
  show();
};

// The thing moves into the opening of its bin, from where it is held.
const dropInto = (item, bin) => {
  // Rectangles are measured on the screen, but `translate` counts in the layout's own pixels. On a
  // slide shown at half size, 100 pixels on the screen are 200 here.
  const [from, to, scale] = [item.getBoundingClientRect(), bin.getBoundingClientRect(), zoom()];
  const x = (to.left + to.width / 2 - from.left - from.width / 2) / scale;
  const y = (to.top + 20 * scale - from.top - from.height / 2) / scale;
  // A vertical offset of zero is left out when the style is read back, so `heldY` can be NaN or
  // missing and counts as 0.
  const [heldX, heldY] = (item.style.translate || '0 0').split(' ').map(Number.parseFloat);
  item.style.translate = '';
  const held = `${heldX}px ${heldY || 0}px`;
  const end = `${heldX + x}px ${(heldY || 0) + y}px`;
  return animate(item, [{ translate: held }, { translate: end, scale: 0.2, opacity: 0.4 }], {
    duration: 260,
    easing: 'ease-in',
    fill: 'forwards',
  });
};

const send = (bin) => {
  const item = line[0];
  if (!item || isBusy || game.isOver) return;
  isBusy = true;
  line.shift();
  if (item.dataset.in === bin.dataset.bin) {
    const fall = dropInto(item, bin);
    gain(bin, quickness());
    // The thing has left `line` already, so it is counted too.
    one('.lxx-bincount', bin).textContent = items.filter(
      (each) => each.dataset.in === bin.dataset.bin && !line.includes(each),
    ).length;
    say(`Right. ${textOf(part('prog'))}`);
    // The fall holds its last frame until it is cancelled, which waits until the next thing is
    // shown. Without motion there is no fall, and no wait.
    later(fall ? 270 : 0, () => {
      show();
      fall?.cancel();
      animate(bin, { translate: ['0 0', '0 0.25em', '0 0'] }, { duration: 220 });
    });
    if (!line.length) later(900, () => finish(starsFor(game.misses.length)));
    return;
  }
  const right = bins.find((each) => each.dataset.bin === item.dataset.in);
  glide([item], () => {
    item.style.translate = '';
  });
  lose(item, textOf(item), nameOf(right));
  say(`Wrong: ${textOf(item)} – ${nameOf(bin)}`);
  bin.classList.add('is-bad');
  // Back to the end; if it was the last one, it is also the next.
  line.push(item);
  later(750, () => {
    bin.classList.remove('is-bad');
    show();
  });
};

/**
 * A comparison that is true subtracts 1. With 20 things, 2 misses keep three stars, 3 leave two
 * and 7 leave one.
 */
const starsFor = (misses) => 3 - (misses > items.length / 10) - (misses > items.length / 3);

onPress('.lxx-bin', send);
onKey((key, target) => {
  // Keys such as Enter give NaN, and 0 or the space bar give -1, so none of them finds a bin.
  const bin = bins[Number(key) - 1];
  if (bin) {
    send(bin);
    return true;
  }
  const at = bins.indexOf(target);
  const way = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 }[key];
  if (!way || at < 0) return false;
  // Past the first or last bin the focus stays, but the key still counts as used.
  bins[at + way]?.focus();
  return true;
});

/**
 * Looks through all layers under the pointer, since the dragged thing lies above the bin.
 */
const binAt = (event) =>
  document.elementsFromPoint(event.clientX, event.clientY).find((el) => bins.includes(el)) ?? null;

drags('.lxx-item', {
  grab(item) {
    if (isBusy || item !== line[0]) return false;
    item.classList.add('is-drag');
    return true;
  },
  move(item, x, y, event) {
    item.style.translate = `${x}px ${y}px`;
    const over = binAt(event);
    for (const bin of bins) bin.classList.toggle('is-over', bin === over);
  },
  drop(item, event) {
    // There is no event when the drag was broken off, so the thing glides back even if it is over
    // a bin.
    const bin = event && binAt(event);
    item.classList.remove('is-drag');
    for (const each of bins) each.classList.remove('is-over');
    if (bin) send(bin);
    else {
      glide([item], () => {
        item.style.translate = '';
      });
    }
  },
});

startGame(items.length, layOut);
