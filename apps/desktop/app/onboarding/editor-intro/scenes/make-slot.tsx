// An empty line that turns into something that Vyr has made.
import type { ReactNode, Ref } from 'react';
import type { Translate } from '../../../core/words/translate.ts';
import { AtMenu } from './at-menu.tsx';
import type { Flow } from './flow.ts';
import { Check, KindIcon } from './icons.tsx';
import type { Make } from './words.ts';

export interface MakeSlotProps {
  t: Translate;
  make: Make;
  flow: Flow;
  /** Of the word that is typed after "@". */
  letters: readonly string[];
  above: boolean;
  slotRef: Ref<HTMLDivElement>;
  menuRef: Ref<HTMLDivElement>;
  rowRef: Ref<HTMLDivElement>;
  /** The button that has it made. */
  goRef: Ref<HTMLSpanElement>;
  built: ReactNode;
  className?: string;
}

/**
 * The outer element stays while its content changes from line to card to finished block, so
 * slotRef keeps pointing at the same box. The line and its menu leave together as soon as cardOn
 * is set, and menuRef and rowRef are empty from then on.
 */
export function MakeSlot(props: MakeSlotProps): ReactNode {
  const { t, make, flow, letters, above, slotRef, menuRef, rowRef, goRef, built, className = '' } = props;
  return (
    <div ref={slotRef} className={`ei-slot ${className}`.trim()} data-make={make.m}>
      {flow.cardOn ? (
        <CardThenBlock make={make} flow={flow} goRef={goRef} built={built} />
      ) : (
        <>
          <p className="ei-line">
            {flow.atTyped && '@'}
            {letters.slice(0, flow.typedN).join('')}
            <Caret on={flow.caretOn} />
            {'\u00a0'}
          </p>
          <AtMenu t={t} make={make} flow={flow} above={above} menuRef={menuRef} rowRef={rowRef} />
        </>
      )}
    </div>
  );
}

/**
 * Always rendered; only data-on says whether it shows.
 */
export function Caret({ on }: { on: boolean }): ReactNode {
  return <span className="ei-caret" data-on={on || undefined} />;
}

function CardThenBlock({
  make,
  flow,
  goRef,
  built,
}: Pick<MakeSlotProps, 'make' | 'flow' | 'goRef' | 'built'>): ReactNode {
  // Comes before any look at flow.build, because flowOf sets build back to 0 once the thing has
  // landed. Asked the other way round, the finished block would turn back into the card with its
  // button.
  if (flow.landed) {
    return (
      <div className="ei-made">
        {built}
        {make.note && (
          <span className="ei-note">
            <Check on />
            {make.note}
          </span>
        )}
      </div>
    );
  }
  // Build 0 asks and offers the button; 1 and 2 show phases[0] and phases[1] in its place. goRef
  // is therefore empty as soon as the making starts.
  return (
    <div className="ei-card" data-build={flow.build || undefined}>
      <span className="ei-art">
        <KindIcon icon={make.icon} />
      </span>
      <span className="ei-card-words">
        <small>{make.kindName}</small>
        {flow.build ? (
          <>
            <span>{make.about}</span>
            <small className="ei-phase">{make.phases[flow.build - 1]}</small>
          </>
        ) : (
          <>
            <small>{make.ask}</small>
            <span className="ei-ask">{make.about}</span>
          </>
        )}
      </span>
      {!flow.build && (
        <span ref={goRef} className="ei-go" data-pressed={flow.pressMake || undefined}>
          {make.go}
        </span>
      )}
    </div>
  );
}
