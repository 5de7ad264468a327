// The staff's ad agent: the conversation with it, and beside that the budget, the funnel and the ad accounts.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { useFollowEnd } from '../../chat/view/follow-end.ts';
import { unsentDrafts } from '../../core/form/unsent-drafts.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Unread } from '../../core/kit/notices/unread.tsx';
import { ApiError } from '../../core/service/api-client.ts';
import { apiErr } from '../../core/service/api-err.ts';
import { useAnswer } from '../../core/service/use-answer.ts';
import { useBeginAnew } from '../../core/session/begin-anew.ts';
import { useStore } from '../../core/store.ts';
import { NotFoundPage } from '../not-found-page.tsx';
import { Composer } from './composer.tsx';
import { withLatestActions } from './conversation.ts';
import { CorvaneMarkGlyph } from './corvane-mark-glyph.tsx';
import { Message } from './message.tsx';
import { type CorvaneSession, type CorvaneView, openCorvane } from './session.ts';
import { SidePanel } from './side-panel.tsx';
import { useFonts } from './use-fonts.ts';
import './corvane.css';

export function CorvaneScreen(): ReactNode {
  useFonts();
  useBeginAnew();
  // The function itself is passed, not its result, so a session isn't opened at each drawing.
  const [session] = useState(openWithDraft);
  // Nothing is to be done on arrival, as the session is already open; only the closing matters
  // here.
  useEffect(() => () => session.close(), [session]);
  // Its outcome serves for waiting and failure. What the screen draws comes from the session's
  // view.
  const first = useAnswer('corvane', 'state', (signal) => session.load(signal), apiErr);
  const record = useStore(session.view, (view) => view.record);
  // Asked before the failure, so a record that is there stays on screen even if the request has
  // failed.
  if (record && record !== 'loading') return <Agent session={session} record={record} />;
  // Whoever isn't let in learns nothing of it.
  if (first.reason instanceof ApiError && [401, 403, 404].includes(first.reason.status))
    return <NotFoundPage />;
  return (
    <main className="cv-waiting" aria-busy={first.isBusy}>
      <Unread {...first} />
    </main>
  );
}

const unsent = unsentDrafts<{ text: string }>('corvane');

/** The message that somebody is writing outlives a reload. */
function openWithDraft(): CorvaneSession {
  const session = openCorvane();
  // Read anew at each call, since the subscription compares with what is kept at that moment.
  const kept = (): string => unsent.get().message?.text ?? '';
  // Comes before the subscription, so restoring the draft doesn't store it again.
  session.write({ draft: kept() });
  session.view.subscribe(() => {
    const { draft } = session.view.get();
    // The view also changes with every piece of an answer; only a different draft is worth
    // storing.
    if (draft !== kept()) unsent.set({ message: { text: draft } });
  });
  return session;
}

interface AgentProps {
  session: CorvaneSession;
  /**
   * CorvaneScreen draws Agent only once the record is there, so nothing below it has to ask.
   */
  record: Exclude<CorvaneView['record'], 'loading' | null>;
}

function Agent({ session, record }: AgentProps): ReactNode {
  const { business } = record;
  // For narrow windows, where the panel takes the place of the conversation.
  const [isPanelOpen, setPanelOpen] = useState(false);
  // Set here and not in CorvaneScreen, so whoever is refused doesn't read the name in the title
  // either.
  useEffect(() => {
    document.title = `${business.name} · Corvane`;
  }, [business.name]);
  return (
    <div className="cv-screen">
      <header className="cv-head">
        <CorvaneMarkGlyph size={24} />
        <h1>Corvane</h1>
        <span dir="auto">{business.name}</span>
        <Button
          className="cv-narrow"
          look="outline"
          aria-expanded={isPanelOpen}
          onClick={() => setPanelOpen(!isPanelOpen)}
        >
          Budget and accounts
        </Button>
      </header>
      <Talk session={session} record={record} />
      <SidePanel session={session} record={record} isOpen={isPanelOpen} />
    </div>
  );
}

function Talk({ session, record }: AgentProps): ReactNode {
  // Without a selector, so Talk is drawn again at each change of the view, be it a typed letter or
  // a piece of the answer.
  const { conversation, isAnswering, draft } = useStore(session.view);
  // An answer without text gets the activity in its own row. With no such row, or once the answer
  // has text and a new activity comes, it stands in a line below the rows instead.
  const { messages, streamingId, activity, error } = conversation;
  const scroller = useRef<HTMLDivElement>(null);
  const { follow } = useFollowEnd(scroller, 'corvane');
  // Before the answer has begun, and while it is looked for, there is no row to say it in.
  const isBetween = activity !== null && !messages.some(({ id, content }) => id === streamingId && !content);
  return (
    <main className="cv-talk">
      <h2 className="cv-unseen">Conversation</h2>
      <div
        ref={scroller}
        className="cv-scroll"
        role="log"
        aria-busy={isAnswering}
        aria-label="Conversation"
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, so the keyboard must reach it.
        tabIndex={0}
      >
        <div className="cv-rows">
          {withLatestActions(messages).map((message) => (
            <Message
              key={message.id}
              message={message}
              streaming={message.id === streamingId}
              activity={message.id === streamingId ? activity : null}
              handlers={session}
              connections={record.connections}
              isOwner={record.isOwner}
            />
          ))}
          {isBetween && <p className="cv-activity">{activity}</p>}
        </div>
      </div>
      {error && (
        <p className="cv-error" role="alert">
          {error}
        </p>
      )}
      <Composer
        draft={draft}
        isBusy={isAnswering}
        onDraft={(text) => session.write({ draft: text })}
        onSend={(text) => {
          // Emptied before onSay is called, so a draft that onSay writes isn't wiped by this line.
          session.write({ draft: '' });
          // Not awaited: the answer comes in pieces, and they show through the view.
          void session.onSay(text);
          follow();
        }}
      />
    </main>
  );
}
