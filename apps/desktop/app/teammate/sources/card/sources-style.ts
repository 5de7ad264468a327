// The card's style sheet. It comes with the first card.
import css from './sources-card.css?inline';

export function installSourcesStyle(): void {
  if (document.querySelector('style[data-tsrc]')) return;
  const style = document.createElement('style');
  style.dataset.tsrc = '';
  style.textContent = css;
  document.head.append(style);
}
