// What Vyr proposes to make, or is making, at a place of the page.
import {
  AudioLines,
  ChartColumn,
  CircleHelp,
  Clapperboard,
  Gamepad2,
  Image,
  type LucideIcon,
} from 'lucide-react';
import type { ReactNode } from 'react';
import { AgentMark } from '../../../chat/face/agent-mark.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { frameWord } from '../../../onboarding/scenes/frame-words.ts';
import type { StageMedia } from '../steps.ts';

/**
 * Draws a card with the agent's mark, an icon chosen by `kind`, a label with an optional source
 * after it, and the asking text. The media state steers the rest: 'offer' adds the Tab hint,
 * 'making' sets the mark to work and adds the progress bar, and any other value brings neither.
 * Nothing is kept between draws, so the card follows its props alone.
 */
const ICONS: Readonly<Record<string, LucideIcon>> = {
  chart: ChartColumn,
  image: Image,
  quiz: CircleHelp,
  video: Clapperboard,
  game: Gamepad2,
};

export interface OfferProps {
  t: Translate;
  kind: string;
  label: string;
  from?: string;
  state: StageMedia;
  ask: string;
}

export function Offer({ t, kind, label, from, state, ask }: OfferProps): ReactNode {
  // `kind` may be any string, so the lookup can find nothing, and an undefined component would
  // throw when drawn. 'chart' gives ChartColumn; a kind without an entry gets AudioLines.
  const Icon = ICONS[kind] ?? AudioLines;
  return (
    <div className="stg-card stg-offer" data-state={state}>
      <AgentMark size={34} activity={state === 'making' ? 'making' : 'idle'} />
      <Icon size={26} strokeWidth={1.8} aria-hidden="true" />
      <p>
        <b>{label}</b>
        {from && (
          // Each in its own direction.
          <>
            <small> · </small>
            <small>{from}</small>
          </>
        )}
        {state === 'offer' && (
          <small>
            <kbd>Tab</kbd> {frameWord(t, 'toolDialogs.autocomplete.tabToAdd').replace('{key}', '').trim()}
          </small>
        )}
        <span>{ask}</span>
      </p>
      {state === 'making' && <i className="stg-progress" />}
    </div>
  );
}
