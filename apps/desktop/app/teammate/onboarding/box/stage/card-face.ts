// A card on the page: its tab, its words, and the place of its picture. A private one shows nothing of its file.
import type { BoxCard } from '../deck.ts';
import type { Engine } from '../motion/engine.ts';
import { type CardView, element, type StageOptions } from './stage-parts.ts';

/** Empty, and not in the box yet. */
export function cardView(engine: Engine, card: BoxCard, nth: number): CardView {
  const [foldEl, nameEl, lineEl] = [element('fold'), document.createElement('b'), element('ln')];
  const face = element('tmb-face', element('tmb-txt', foldEl, nameEl, lineEl));
  const el = element('tmb-card', face);
  el.dataset.id = card.id;
  el.dataset.testid = 'tmb-card';
  return {
    c: card,
    el,
    face,
    foldEl,
    nameEl,
    lineEl,
    th: null,
    tab: null,
    i: 0,
    y: engine.spring(0, 160),
    drop: 0,
    vz: 0,
    lift: engine.spring(0, 200),
    // Neighbours don't move in step.
    out: engine.spring(0, 220 + 30 * (nth % 7)),
    in: false,
    u: false,
    dying: false,
    thumbAsked: false,
    thumbMiss: 0,
    last: '',
    lastOp: '',
    lastClip: '',
  };
}

export function fillCard(view: CardView, words: StageOptions['words'], hasTab: boolean): void {
  const { c: card, el, face, foldEl, nameEl, lineEl } = view;
  const [folder, name, line] = card.private
    ? ['', words.privateName, words.privateLine]
    : [card.folder, card.name, card.seen];
  for (const [part, text] of [
    [foldEl, folder],
    [nameEl, name],
    [lineEl, line],
  ] as const) {
    part.textContent = text;
    // A file's own words read their own way.
    if (card.private) part.removeAttribute('dir');
    else part.dir = 'auto';
  }
  el.classList.toggle('priv', card.private === true);
  if (card.private) {
    view.th?.remove();
    Object.assign(view, { th: null, thumbAsked: false, thumbMiss: 0 });
  } else if (!view.th) {
    view.th = element(card.kind === 'video' ? 'tmb-th lines v' : 'tmb-th lines');
    face.append(view.th);
  }
  const tab = hasTab ? words.tab(card) : null;
  if (tab) {
    view.tab ??= element('tmb-tab');
    view.tab.textContent = tab;
    face.before(view.tab);
  } else {
    view.tab?.remove();
    view.tab = null;
  }
}

/** All that a card shows of its file. */
export function said(card: BoxCard): string {
  return card.private ? '' : JSON.stringify([card.name, card.seen, card.folder]);
}
