// The ways into a flow, how far chat leads into it, and what people do with what they got.
import type { ReactNode } from 'react';
import type { ChatStage, FlowFigures, RunEntry } from '#shared/service/admin/analytics/create-flows.ts';
import { SERIES_COLORS } from '../sheet/colors.ts';
import { Card } from '../sheet/figures.tsx';
import { labelFor } from '../sheet/labels.ts';
import { fmtInt } from '../sheet/numbers.ts';
import { rate } from '../sheet/rates.ts';
import { filledOf, Track } from '../sheet/track.tsx';
import { chatStage } from './entry-sections.ts';
import { ENTRY_LABEL } from './flow-words.ts';

/**
 * Draws two cards for a flow: the ways in, with how far chat led where it begins such runs, and
 * what people did once a run was finished. The rows look alike but are shares of different things.
 * A door is a share of the flow's runs, a door one level deeper is a share of the door above it, a
 * chat stage is a share of the runs started in chat, and an action is a share of the finished
 * runs.
 */
export function DoorsCard({
  flow,
  chatStages,
}: {
  flow: FlowFigures;
  chatStages: readonly ChatStage[];
}): ReactNode {
  const { doors, started } = flow;
  // Null when no row is left for this flow after those written with Vyr are taken out, and then
  // the chat part isn't drawn.
  const chat = chatStage(flow.flow, chatStages);
  // The door for chat counts runs written with Vyr and the stages don't, so “Started” can be lower
  // than the door. The heading says so when there is such a door.
  const chatWithVyr = doors.some(({ entry, mode }) => entry === 'chat' && mode === 'vyr');
  return (
    <Card title="Ways in" index={2}>
      <ul className="cf-rows">
        {(Object.keys(ENTRY_LABEL) as RunEntry[]).flatMap((entry) => {
          // The entries come from the labels and not from the doors, so one that nobody used still
          // has its row, with 0.
          const own = doors.filter((door) => door.entry === entry);
          // Doors are split by mode, so an entry may have several: 40 without a mode and 10 with
          // Vyr make 50 here, and the row beneath shows 10 of 50.
          const all = own.reduce((sum, door) => sum + door.started, 0);
          const withVyr = own.find(({ mode }) => mode === 'vyr')?.started;
          return [
            <Door key={entry} label={ENTRY_LABEL[entry]} n={all} of={started} what="runs" />,
            withVyr && (
              <Door
                key={`${entry} vyr`}
                label="Written with Vyr"
                depth={1}
                n={withVyr}
                of={all}
                what="of these"
              />
            ),
          ];
        })}
      </ul>
      {chat && (
        <>
          <h3>{chatWithVyr ? 'Begun in a chat, without those written with Vyr' : 'Begun in a chat'}</h3>
          <ul className="cf-rows">
            <ChatStageRow label="Started" n={chat.started} of={chat.started} />
            <ChatStageRow label="Answered the questions" n={chat.answered} of={chat.started} />
            <ChatStageRow label="Given to the AI" n={chat.handed} of={chat.started} />
          </ul>
        </>
      )}
    </Card>
  );
}

interface DoorProps {
  label: string;
  n: number;
  of: number;
  /** What `of` counts. */
  what: string;
  /** 0 at the top. */
  depth?: number;
}

/**
 * Each level of depth moves the label in by 22 pixels, and the branch sign is drawn from the first
 * level on.
 */
function Door({ label, n, of, what, depth = 0 }: DoorProps): ReactNode {
  return (
    <li>
      <span style={{ paddingInlineStart: depth * 22 }}>
        {depth > 0 && '└ '}
        {label}
      </span>
      <Track filled={filledOf(n, of)} />
      <span>
        <b>{fmtInt(n)}</b> · {rate(n, of).pct ?? '—'} of {fmtInt(of)} {what}
      </span>
    </li>
  );
}

function ChatStageRow({ label, n, of }: { label: string; n: number; of: number }): ReactNode {
  return (
    <li>
      <span>{label}</span>
      <Track filled={filledOf(n, of)} color={SERIES_COLORS[2]} />
      <span>
        {fmtInt(n)} · {rate(n, of).pct ?? '—'}
      </span>
    </li>
  );
}

/** What the program tells of. */
const AFTER_LABEL = { preview_exit: 'Went on to edit it' };

export function AfterCard({ flow: { after, completed } }: { flow: FlowFigures }): ReactNode {
  // Known actions go in first with 0, so they have a row before anybody took them. A later pair
  // with the same key replaces the number but keeps the place: preview_exit at 0 and then at 12
  // stays first and shows 12. Actions without a label above come after them.
  const counts = new Map([
    ...Object.keys(AFTER_LABEL).map((one) => [one, 0] as const),
    ...after.map((one) => [one.action, one.n] as const),
  ]);
  // Colours go by place in the list and start over when there are more actions than colours.
  return (
    <Card title="Right after a finished run" index={3}>
      <ul className="cf-rows">
        {[...counts].map(([action, n], index) => (
          <AfterRow
            key={action}
            label={labelFor(AFTER_LABEL, action)}
            color={SERIES_COLORS[index % SERIES_COLORS.length]!}
            n={n}
            of={completed}
            what="finished runs"
            empty={n === 0 ? 'nobody yet' : undefined}
          />
        ))}
      </ul>
    </Card>
  );
}

interface AfterRowProps extends Omit<DoorProps, 'depth'> {
  color: string;
  /** In place of the figures. */
  empty?: string;
}

/**
 * The card passes `empty` for a count of 0. The words then stand where the share and the count
 * would be, beside a track that is drawn all the same.
 */
function AfterRow({ label, color, n, of, what, empty }: AfterRowProps): ReactNode {
  return (
    <li>
      <span>{label}</span>
      <Track filled={filledOf(n, of)} color={color} />
      {empty ? (
        <small>{empty}</small>
      ) : (
        <span>
          <b>{rate(n, of).pct ?? '—'}</b> · {fmtInt(n)} of {fmtInt(of)} {what}
        </span>
      )}
    </li>
  );
}
