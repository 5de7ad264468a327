// biome-ignore-all lint/correctness/noUnusedVariables: the scripts that follow use them.
// The end of a check: stars, and how much was right. The exercises' own scripts follow this one.

// A copy that was saved while the stars were shown begins without them.
let endBurst = () => {
  const box = part('burst');
  if (box) box.hidden = true;
};

const burst = (stars, right, total) => {
  const box = part('burst');
  if (!box) return;
  const [card, number] = [one('.lxx-burstcard', box), one('.lxx-bignum', box)];
  const lit = young ? 3 : stars;
  endBurst();
  buddy('party');
  box.hidden = false;
  number.textContent = `0 / ${total}`;
  const timers = all('.lxx-star', box).map((star, i) => {
    star.classList.remove('is-lit');
    return after(180 * (i + 1), () => star.classList.toggle('is-lit', i < lit));
  });
  animate(card, [{ opacity: 0, translate: '0 14px', scale: 0.94 }, {}], { duration: 420, pop: true });
  countUp(number, right, total);
  timers.push(
    after(1900, () => {
      const fade = animate(box, { opacity: 0 }, { duration: 260 });
      if (fade) fade.onfinish = endBurst;
      else endBurst();
    }),
  );
  endBurst = () => {
    for (const stop of timers) stop();
    box.hidden = true;
  };
};

const countUp = (number, right, total) => {
  if (calm() || !window.requestAnimationFrame) {
    number.textContent = `${right} / ${total}`;
    return;
  }
  const from = performance.now();
  const step = (time) => {
    const p = Math.min(1, Math.max(0, time - from) / 800);
    number.textContent = `${Math.round(right * (1 - (1 - p) ** 3))} / ${total}`;
    if (p < 1 && !life.signal.aborted) requestAnimationFrame(step);
  };
  requestAnimationFrame(step);
};

const showScore = (text) => {
  const chip = part('score');
  if (chip) one('span', chip).textContent = text;
};

// Shows and says what a check found. `wrong` holds the pieces that aren't right yet.
const showResult = (right, total, wrong) => {
  showScore(`${right} / ${total}`);
  const rest = wrong.map(textOf).join(', ');
  say(`${right} / ${total}${rest && `. Not yet right: ${rest}`}`);
  burst(Math.floor((3 * right) / total), right, total);
};

const hideResult = () => {
  endBurst();
  showScore('–');
};
