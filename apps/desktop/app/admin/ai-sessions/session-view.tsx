// One session: its steps, what its tools and its search for media did, and its log.
import { Maximize2, Minimize2 } from 'lucide-react';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import type { AiSessionDetail, AiStep } from '#shared/service/admin/ai-sessions.ts';
import { saveDownload } from '../../core/host/save-download.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { Pill } from '../kit/pieces.tsx';
import { Segmented } from '../kit/segmented.tsx';
import type { Tone } from '../kit/tones.ts';
import { fmtTime } from '../machines/machine-words.ts';
import './ai-sessions.css';
import { inOrder } from './call-latency.ts';
import { logIframeDoc, renderLogMarkdownToHtml } from './log-html.ts';
import { buildSessionLogMarkdown } from './log-text.ts';
import { MediaCard, StepCard, ToolCallCard } from './step-cards.tsx';
import { isMediaSearch, isToolCall } from './step-facts.ts';
import { SessionTimeline } from './timeline.tsx';

/**
 * The keys are matched as they stand, capitals and all. A status that isn't among them leaves the
 * tone undefined, while its text is still shown.
 */
const TONES: Readonly<Record<string, Tone>> = { RUNNING: 'info', DONE: 'good', FAILED: 'bad' };

export function StatusBadge({ status }: { status: string }): ReactNode {
  return <Pill tone={TONES[status]}>{status}</Pill>;
}

type Panel = 'steps' | 'tools' | 'media' | 'timeline' | 'log';

/**
 * The session and its steps come from AiSessionDetail. Whether the view fills the window is the
 * parent's state: the button merely asks for the opposite through onFullScreen.
 */
export interface SessionViewProps extends AiSessionDetail {
  isFullScreen: boolean;
  onFullScreen(isFull: boolean): void;
  /** Grows whenever somebody wants to see the first step; 0 as long as nobody has. */
  toFirstStep: number;
}

export function SessionView(props: SessionViewProps): ReactNode {
  const { session, steps, isFullScreen, onFullScreen, toFirstStep } = props;
  // One panel is mounted at a time. Leaving it drops what it held, such as the opened cards or the
  // words typed into the timeline's search.
  const [panel, setPanel] = useState<Panel>('steps');
  // The memo keeps the same array until the steps change. SessionTimeline has memos of its own
  // that hang on this array, so a new one at each render would make it sort, measure and search
  // again.
  const ordered = useMemo(() => inOrder(steps), [steps]);
  const [tools, media] = [ordered.filter(isToolCall), ordered.filter(isMediaSearch)];
  const first = useRef<HTMLLIElement>(null);
  // Brings back the panel that holds the first step, whichever one is open. Scrolling can't happen
  // here: coming from another panel, the list isn't drawn yet, and the effect below waits for it.
  useEffect(() => {
    if (toFirstStep > 0) setPanel('steps');
  }, [toFirstStep]);
  // The steps may only now be drawn.
  const shown = useRef(0);
  // It has no dependencies on purpose, because the list item may turn up in a later render than
  // the number. Say the number goes from 0 to 1 while the log is open: the ref is empty, so
  // nothing is noted. Once the steps are drawn the ref is filled, 1 is noted and the view scrolls.
  // Later renders find 1 equal to 1 and leave the reader's place alone.
  useEffect(() => {
    if (toFirstStep === shown.current || !first.current) return;
    // Noted once the item is there, not before. Noting it while the ref is still empty would lose
    // the request.
    shown.current = toFirstStep;
    first.current.scrollIntoView({ block: 'start' });
    // The summary is the line of the card that the keyboard can open. Without preventScroll the
    // focus could move the page away from where the line above has put it.
    first.current.querySelector('summary')?.focus({ preventScroll: true });
  });
  // A function, so that the whole log is written when the button is pressed or while the log panel
  // is open, and not at renders of the other panels.
  const logText = (): string => buildSessionLogMarkdown(session, ordered, location.origin);
  return (
    <>
      <div className="pst-head">
        <h2 dir="auto">{session.pagePath || session.id}</h2>
        <StatusBadge status={session.status} />
        <small>{fmtTime(session.startedAt)}</small>
      </div>
      <div className="pst-buttons">
        <Button
          look="outline"
          onClick={() =>
            saveDownload(new Blob([logText()], { type: 'text/markdown' }), `session-${session.id}.md`)
          }
        >
          Download the log
        </Button>
        <IconButton
          label={isFullScreen ? 'Beside the list' : 'In the whole window'}
          aria-pressed={isFullScreen}
          onClick={() => onFullScreen(!isFullScreen)}
        >
          {isFullScreen ? <Minimize2 size={18} /> : <Maximize2 size={18} />}
        </IconButton>
      </div>
      <Segmented<Panel>
        label="What to see of it"
        value={panel}
        options={[
          { id: 'steps', label: 'Steps', count: ordered.length },
          { id: 'tools', label: 'Tools', count: tools.length },
          { id: 'media', label: 'Media', count: media.length },
          { id: 'timeline', label: 'Timeline' },
          { id: 'log', label: 'Log' },
        ]}
        onChange={setPanel}
      />
      {panel === 'steps' && (
        <Cards steps={ordered} none="There are no steps of it.">
          {(step) => (
            <li key={step.seq} ref={step === ordered[0] ? first : undefined}>
              <StepCard step={step} />
            </li>
          )}
        </Cards>
      )}
      {panel === 'tools' && (
        <Cards steps={tools} none="The model has called no tools.">
          {(step) => (
            <li key={step.seq}>
              <ToolCallCard step={step} />
            </li>
          )}
        </Cards>
      )}
      {panel === 'media' && (
        <Cards steps={media} none="No media was looked for." isGrid>
          {(step) => (
            <li key={step.seq}>
              <MediaCard step={step} />
            </li>
          )}
        </Cards>
      )}
      {panel === 'timeline' && <SessionTimeline steps={ordered} />}
      {panel === 'log' && <LogFrame text={logText()} />}
    </>
  );
}

interface CardsProps {
  steps: readonly AiStep[];
  /** Said when there are none. */
  none: string;
  isGrid?: boolean;
  /**
   * Handed straight to map, so what it returns must carry its own key; Cards adds none.
   */
  children(step: AiStep): ReactNode;
}

/**
 * The attribute data-grid is left out altogether unless isGrid is true, since undefined removes an
 * attribute in React while false would be written as text.
 */
function Cards({ steps, none, isGrid, children }: CardsProps): ReactNode {
  if (steps.length === 0) return <EmptyNote title={none} />;
  return (
    <ol className="sas-cards" data-grid={isGrid || undefined}>
      {steps.map(children)}
    </ol>
  );
}

/** Prompts and replies are other people's: nothing in the frame can run. */
function LogFrame({ text }: { text: string }): ReactNode {
  // A new page begins at its top, with its boxes as at first: not while somebody reads.
  const [shown, setShown] = useState(text);
  // It hangs on the text that was last accepted, not on the newest one: a new srcDoc would load
  // the frame again and lose the reader's place. The frame is a document of its own, so the colour
  // scheme in use here is read from the root element and handed over when the page is built.
  const page = useMemo(() => {
    const { colorScheme } = getComputedStyle(document.documentElement);
    return logIframeDoc(renderLogMarkdownToHtml(shown), colorScheme);
  }, [shown]);
  return (
    <>
      {text !== shown && (
        <Button look="outline" onClick={() => setShown(text)}>
          The session has gone on: show all of it
        </Button>
      )}
      <iframe className="sas-log" title="Session log" sandbox="" srcDoc={page} />
    </>
  );
}
