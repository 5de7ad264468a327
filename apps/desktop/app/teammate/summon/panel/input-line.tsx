// The line in which the person types, with whom it goes to in front.
import { Search, X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, type RefObject, useEffect } from 'react';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { Av } from '../people/avatar.tsx';
import type { AskDestination } from '../people/destination.ts';
import { PlanMirror } from '../sending/flow/plan-mirror.tsx';
import type { SendPlan } from '../sentence/compile.ts';

/**
 * Draws the line of the panel that holds the typed text, with the destination in front of it as
 * removable chips. Text and destination are both owned by the caller: each change goes out through
 * onText or onDest and comes back as props. The input is a combobox that keeps the focus while
 * aria-activedescendant points to the chosen row, so the ids given here must be those of the
 * rendered rows. After each render the focus is fetched back if nothing else has it.
 */
export interface InputLineProps {
  t: Translate;
  input: RefObject<HTMLInputElement | null>;
  text: string;
  dest: AskDestination;
  listId: string;
  /** The id of the chosen row. */
  chosenId: string | undefined;
  hasRows: boolean;
  /** Nothing is searched here. */
  asks: boolean;
  /** What the text sends, and to whom. */
  plan: SendPlan | null;
  onText(text: string): void;
  onDest(dest: AskDestination): void;
  onKeyDown(event: KeyboardEvent<HTMLInputElement>): void;
  /** Where nothing of the screen below can be seen, it has a button. */
  onClose(): void;
}

export function InputLine(props: InputLineProps): ReactNode {
  const { t, input, text, dest, listId, chosenId, hasRows, asks, plan, onText, onDest, onKeyDown, onClose } =
    props;
  // Each removal hands on a whole new destination. Taking the first of two people away leaves {
  // people: [second], team: null }; taking the team away leaves nobody. People are compared by
  // identity, so the filter has to run over the same array that was rendered.
  const { people, team } = dest;
  // There is no dependency list on purpose of the check: any render may have removed the button
  // that had the focus, and the browser then lets it fall back to the body.
  useEffect(() => keepKeyboard(input.current));
  return (
    <div className="sm-line">
      <Search size={20} aria-hidden="true" />
      {team && (
        <To t={t} name={team.name} onRemove={() => onDest({ people: [], team: null })}>
          {team.name}
        </To>
      )}
      {people.map((person) => (
        <To
          key={person.userId}
          t={t}
          name={person.name}
          onRemove={() => onDest({ people: people.filter((one) => one !== person), team: null })}
        >
          <Av name={person.name} id={person.userId} url={person.avatarUrl} size="sm" />
          {person.called}
        </To>
      ))}
      <div className="sm-typed">
        {plan && <PlanMirror text={text} plan={plan} input={input} />}
        <input
          ref={input}
          type="text"
          role="combobox"
          dir="auto"
          autoComplete="off"
          autoCapitalize="off"
          spellCheck={false}
          enterKeyHint="go"
          aria-label={t('teammate.w3.summon.entry')}
          aria-expanded={hasRows}
          aria-controls={hasRows ? listId : undefined}
          aria-activedescendant={hasRows ? chosenId : undefined}
          placeholder={t(asks ? 'teammate.w3.summon.askFor' : 'teammate.w3.summon.placeholder')}
          data-testid="summon-input"
          value={text}
          onChange={({ target }) => onText(target.value)}
          onKeyDown={onKeyDown}
        />
      </div>
      <IconButton className="sm-close" label={t('common.close')} onClick={onClose}>
        <X size={18} />
      </IconButton>
    </div>
  );
}

/** Of a pressed button that is gone. A finger would only make the keys of a phone jump up. */
function keepKeyboard(line: HTMLInputElement | null): void {
  // Focus on the body means that no control has it. Selected text also counts as in use, since
  // moving the focus could disturb the selection; a missing selection counts as free.
  const isFree = document.activeElement === document.body && getSelection()?.isCollapsed !== false;
  // Only a line inside a modal element takes the focus by itself. Elsewhere the rest of the page
  // can be in use.
  if (isFree && line?.closest('[aria-modal]') && !matchMedia('(pointer: coarse)').matches)
    line.focus({ preventScroll: true });
}

/**
 * Mousedown is prevented so that the focus stays in the input while the chip is removed by mouse.
 */
function To(props: { t: Translate; name: string; onRemove(): void; children: ReactNode }): ReactNode {
  const { t, name, onRemove, children } = props;
  return (
    <span className="sm-to" data-testid="summon-to">
      {children}
      <button
        type="button"
        aria-label={t('teammate.w3.summon.chip.remove', { name })}
        onMouseDown={(event) => event.preventDefault()}
        onClick={onRemove}
      >
        <X size={14} aria-hidden="true" />
      </button>
    </span>
  );
}
