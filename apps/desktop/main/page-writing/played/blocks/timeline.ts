// Events in the order of time, one of them open.
import { escapeHtml } from '#shared/text/escape-html.ts';
import type { ElementBuildOptions } from '../../builders/build-options.ts';
import type { TimelineEvent, TimelineSpec } from '../block-spec.ts';
import { assemble, button, playedFile, rid } from '../frame.ts';
import { COUNT } from '../limits.ts';

/**
 * The markup starts in the state the script also begins with: the counter says 1 and event 0 alone
 * is marked `is-on`, so the card already reads correctly before `open(0, true)` runs.
 */
export function timeline(spec: TimelineSpec, options: ElementBuildOptions): string {
  const R = rid(options);
  // Cut first, so that the counter and the markup count the same events. What lies beyond the
  // upper limit is dropped from the end.
  const events = spec.events.slice(0, COUNT.events[1]);
  return assemble(spec, options, {
    hud: `<span class="lxx-chip" id="${R}-count">1 / ${events.length}</span>`,
    field:
      '<div class="lxx-field lxx-tl"><div class="lxx-rail" role="list"><div class="lxx-slider" aria-hidden="true"></div>' +
      `${events.map((event, i) => eventMarkup(event, i, R)).join('')}</div></div>`,
    bar: button(`${R}-prev`, 'prev', 'Earlier') + button(`${R}-next`, 'next', 'Later'),
    css: playedFile('blocks/timeline.css'),
    js: playedFile('blocks/timeline.js'),
  });
}

function eventMarkup({ date, title, detail }: TimelineEvent, i: number, R: string): string {
  // An empty detail stays an empty string, which leaves an empty card. The region around it is
  // built all the same, because the button's `aria-controls` and the script's look-up of
  // `.lxx-detail` need it.
  const text = detail && `<div class="lxx-dtext" data-detail>${escapeHtml(detail)}</div>`;
  return (
    `<div class="lxx-ev${i ? '' : ' is-on'}" data-ev role="listitem">` +
    `<button type="button" class="lxx-evbtn" id="${R}-e${i}" aria-expanded="${i === 0}" aria-controls="${R}-d${i}">` +
    `<span class="lxx-node" aria-hidden="true"></span><span class="lxx-date" data-date>${escapeHtml(date)}</span> ` +
    `<span class="lxx-evtitle" data-title>${escapeHtml(title)}</span></button>` +
    `<div class="lxx-detail" id="${R}-d${i}" role="region" aria-labelledby="${R}-e${i}"><div class="lxx-dcard">${text}</div></div></div>`
  );
}
