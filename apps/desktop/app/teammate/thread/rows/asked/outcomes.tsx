// What came of an ask without a file: it is gone again, nobody sent anything, or its time is over.
import { FileX, RotateCcw } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '../../../../core/kit/controls/button.tsx';
import { Chip } from '../../../../core/kit/controls/chip.tsx';
import { firstOf } from '../../people/names.ts';
import type { CouldntItem, EndedItem, GoneItem } from '../../view-model/thread.ts';
import { Row, type RowProps } from '../row.tsx';
import { Sender } from '../sender.tsx';

/** The service keeps a file for a day after it was fetched. */
export function Gone({ item: { key, ask, target }, env, live }: RowProps<GoneItem>): ReactNode {
  const { t, th, fill } = env;
  // Nobody asked for a gift, so it is called after its sender and has no button to ask again. An
  // ask has one if it has a text to fill in and `th.hasLeft` isn't set.
  const isGift = ask.origin === 'gift';
  return (
    <Row k={key} side="theirs" live={live} testId="teammate-gone">
      <Sender env={env} target={target} as={ask.scope === 'self' && !isGift ? 'computer' : undefined} />
      <div className="tt-card">
        <FileX size={20} aria-hidden="true" />
        <div className="tt-card-words">
          <strong dir="auto">
            {isGift ? t('teammate.gift.aFile', { name: firstOf(target.ownerName) }) : ask.text}
          </strong>
          <span className="tt-quiet">{t('teammate.thread.gone')}</span>
        </div>
        {!isGift && ask.text && !th.hasLeft && (
          <IconButton label={t('teammate.thread.askAgain')} onClick={() => fill(ask.text)}>
            <RotateCcw size={16} aria-hidden="true" />
          </IconButton>
        )}
      </div>
    </Row>
  );
}

/**
 * The words go by the scope of the ask: the team, one's own computer, or a person. The person's
 * name comes from the target or, where there is none, from the thread. The chips stand only under
 * the newest ask, and only if it has a text to use again.
 */
export function Couldnt({ item: { key, ask, target, newest }, env, live }: RowProps<CouldntItem>): ReactNode {
  const { t, th, tm, fill, openThread } = env;
  const isTeam = ask.scope === 'team';
  const isOwn = ask.scope === 'self';
  const { workspaceId, people, me } = tm.state;
  // Oneself is left out both by the `isMe` mark and by user id, so a list that holds only oneself
  // gives false.
  const hasOthers = people.some(({ isMe, userId }) => !isMe && userId !== me?.userId);
  // The team is offered only from a person's thread, for an ask that didn't go to the team
  // already, and if somebody else is there. Without the check for null, the chip would open
  // 'team:null'.
  const mayAskTeam = th.kind === 'person' && !isTeam && workspaceId !== null && hasOthers;
  return (
    <Row k={key} side="theirs" live={live} testId="teammate-couldnt">
      <Sender env={env} target={target} as={isTeam ? 'team' : isOwn ? 'computer' : undefined} />
      <div className="tt-outcome">
        <p className="tt-bubble">
          {isTeam
            ? t('teammate.thread.couldntTeam')
            : isOwn
              ? t('teammate.thread.couldntSelf')
              : t('teammate.thread.couldnt', { name: firstOf(target?.ownerName ?? th.name) })}
        </p>
        <p className="tt-quiet">{t('teammate.thread.couldntSub')}</p>
        {newest && ask.text && (
          <p className="tt-chips">
            {!th.hasLeft && <Chip onClick={() => fill(ask.text)}>{t('teammate.thread.askOtherWords')}</Chip>}
            {mayAskTeam && (
              <Chip onClick={() => openThread(`team:${workspaceId}`, ask.text)}>
                {t('teammate.thread.askTheTeam')}
              </Chip>
            )}
          </p>
        )}
      </div>
    </Row>
  );
}

export interface EndedProps extends RowProps<EndedItem> {
  /**
   * The finished words of the row. What goes back into `fill` is the text of the ask, not this.
   */
  text: string;
  /** It can be asked for again. */
  again: boolean;
}

/**
 * The empty span takes the place that the sender has in other rows. `again` alone doesn't bring
 * the chip: it is also withheld where `th.hasLeft` is set.
 */
export function Ended({ item: { key, ask }, env: { t, th, fill }, live, text, again }: EndedProps): ReactNode {
  return (
    <Row k={key} side="theirs" live={live} testId="teammate-ended">
      <span className="tt-no-sender" />
      <p className="tt-chips tt-quiet">
        {text}
        {again && !th.hasLeft && <Chip onClick={() => fill(ask.text)}>{t('teammate.thread.askAgain')}</Chip>}
      </p>
    </Row>
  );
}

/**
 * The stage is part of the key of the words, so a new stage needs its own entry under
 * `teammate.thread.ended`. An ask without text can't be repeated, as there would be nothing to
 * fill in.
 */
export function EndedAsk(props: RowProps<EndedItem>): ReactNode {
  const { item, env } = props;
  return (
    <Ended {...props} text={env.t(`teammate.thread.ended.${item.stage}`)} again={Boolean(item.ask.text)} />
  );
}
