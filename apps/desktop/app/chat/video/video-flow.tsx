// From somebody's files to a film: they choose what it shows, go through its scenes, and watch it being made.
import { FileUp, X } from 'lucide-react';
import { type ReactNode, useEffect, useMemo, useRef } from 'react';
import { clockOf } from '#shared/motion/audio/audio-figure.ts';
import { LONGEST_BRIEF } from '#shared/motion/video/storyboard.ts';
import { askBeforeLosing } from '../../core/form/ask-before-leaving.ts';
import { tellWhenFull } from '../../core/form/full-field.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { type PickableFolder, pickablePages } from '../../create/pages/pickable-pages.ts';
import { changeFlow, hasOwnWords, holdsOwnWords, type VideoFlowState, videoFlows } from './flow-state.ts';
import {
  addFiles,
  addSource,
  backToSources,
  cancelVideo,
  canPlan,
  closeVideo,
  planVideo,
  removeSource,
  startVideo,
  type VideoHost,
} from './flow-steps.ts';
import { galleryCards, SOURCE_KIND } from './gallery-cards.ts';
import { slidesVideoApi } from './slides-video-api.ts';
import { SourceGallery } from './source-gallery.tsx';
import { VIDEO_ACCEPT, VIDEO_FILE, workspaceSource } from './sources.ts';
import { StoryboardEditor } from './storyboard-editor.tsx';
import { VideoDone } from './video-done.tsx';
import './video.css';

/**
 * The steps below are handed the key, the flow found under it and the host; the pieces that change
 * something pass the key back to the functions of flow-steps, so no step keeps a copy of the flow.
 */
export interface VideoFlowProps {
  /** Whose flow it is: a conversation's key, or any other word. */
  flowKey: string;
  /**
   * Its `api` may be missing: the storyboard step then falls back to `slidesVideoApi`, while the
   * finished film is handed whatever is there.
   */
  host: VideoHost;
  /** The workspace's own, whose pages and pictures can be shown. */
  folders: readonly PickableFolder[];
  /** It stands in a dialog, which has its title and its way out. */
  isFramed?: boolean;
}

/** Nothing where none was begun. */
export function VideoFlow({ flowKey, host, folders, isFramed = false }: VideoFlowProps): ReactNode {
  const { t } = useTranslation();
  // Follows the one flow under this key. When a step function puts a changed flow into the store,
  // this renders again and shows the step that belongs to it.
  const flow = useStore(videoFlows, (flows) => flows.get(flowKey));
  // Has to stand above the early return, because React needs the same hooks on each render. What
  // `askBeforeLosing` returns serves as the effect's cleanup, and the empty list means it is
  // registered once per mount, whichever flow is shown.
  useEffect(() => askBeforeLosing(holdsOwnWords), []);
  if (!flow) return null;
  const { step, problem, status, jobId } = flow;
  const about = { flowKey, flow, host };
  // Somebody who has written nothing of their own is let out without a question:
  // `!hasOwnWords(flow)` is then true and the confirmation isn't opened. Otherwise the flow is
  // closed if they agree, and stays as it is if they don't.
  const close = async () => {
    const isSure =
      !hasOwnWords(flow) ||
      (await showConfirmOverlay(t('slidesVideo.close.body'), {
        title: t('slidesVideo.close.title'),
        confirmLabel: t('slidesVideo.close.confirm'),
        danger: true,
      }));
    if (isSure) closeVideo(flowKey, host);
  };
  // A problem stands above whichever step is open, so a failed step can return to an earlier one
  // and still say why. `data-framed` becomes undefined instead of false, which leaves the
  // attribute out altogether. While the film is being made the header has no close button; that
  // step has its own cancel. The last step also needs a status, and shows nothing without one.
  return (
    <section
      className="sv-flow"
      aria-label={t(`slidesVideo.step.${step}`)}
      data-step={step}
      data-framed={isFramed || undefined}
      data-testid="video-flow"
    >
      {!isFramed && (
        <header className="sv-head">
          <h2>{t(`slidesVideo.step.${step}`)}</h2>
          {step !== 'making' && (
            <IconButton label={t('common.close')} onClick={() => void close()}>
              <X size={18} aria-hidden="true" />
            </IconButton>
          )}
        </header>
      )}
      {problem && (
        <p className="sv-problem" role="alert">
          {problemWords(problem, t)}
        </p>
      )}
      {step === 'sources' && <Sources {...about} folders={folders} />}
      {step === 'planning' && <Planning {...about} />}
      {step === 'storyboard' && <Scenes {...about} />}
      {step === 'making' && <Making {...about} />}
      {step === 'done' && status && <VideoDone jobId={jobId} status={status} api={host.api} />}
    </section>
  );
}

/**
 * What each step is given. `Sources` adds the folders to it, as it alone offers pages of the
 * workspace.
 */
interface StepProps {
  flowKey: string;
  flow: VideoFlowState;
  host: VideoHost;
}

/**
 * The gallery, the hidden file input and the list of what is chosen all work on `flow.sources`:
 * the first two add to it, and the list is drawn from it. Nothing chosen is held in the component,
 * so it is still there when somebody comes back from a later step.
 */
function Sources({ flowKey, flow, host, folders }: StepProps & Pick<VideoFlowProps, 'folders'>): ReactNode {
  const { t } = useTranslation();
  const picker = useRef<HTMLInputElement>(null);
  // Kept between renders, since each letter typed into the brief changes the flow and renders this
  // again. The cards are built anew when the folders or the language function change.
  const cards = useMemo(
    () => galleryCards(pickablePages(folders, { readable: { accept: (name) => VIDEO_FILE.test(name) } }), t),
    [folders, t],
  );
  const { sources, brief } = flow;
  // Keys are compared with the paths of cards, here and in the list above the gallery. That works
  // because a page of the workspace has its path as its key; a source without a card is shown by
  // its own name.
  const chosen = sources.map(({ key }) => key);
  return (
    <>
      {sources.length > 0 && (
        <ul className="sv-chosen" aria-label={t('slidesVideo.sources.chosen')}>
          {sources.map(({ key, name, kind, status }) => (
            <li key={key} data-status={status}>
              {status === 'reading' && <span className="ds-spinner" aria-hidden="true" />}
              {/* The card of a photo is named after its album, and has a picture. */}
              <span dir="auto">
                {(kind !== 'image' && cards.find(({ path }) => path === key)?.name) || name}
              </span>
              {status === 'failed' && <small>{t('slidesVideo.sources.unread')}</small>}
              <IconButton
                label={t('slidesVideo.sources.remove', { name })}
                onClick={() => removeSource(flowKey, key)}
              >
                <X size={14} aria-hidden="true" />
              </IconButton>
            </li>
          ))}
        </ul>
      )}
      <SourceGallery
        cards={cards}
        chosen={chosen}
        onToggle={({ path, kind }) =>
          chosen.includes(path)
            ? removeSource(flowKey, path)
            : addSource(flowKey, workspaceSource(path, kind && SOURCE_KIND[kind]))
        }
      />
      <input
        ref={picker}
        type="file"
        hidden
        multiple
        accept={VIDEO_ACCEPT}
        onChange={({ target }) => {
          // The files are copied into an array before the next line empties the input, which would
          // also empty its live list. Without that emptying, choosing the same file a second time
          // would cause no change event, for instance after it was removed.
          void addFiles(flowKey, [...(target.files ?? [])], host);
          target.value = '';
        }}
      />
      <textarea
        className="ds-field sv-brief"
        dir="auto"
        rows={2}
        maxLength={LONGEST_BRIEF}
        value={brief}
        aria-label={t('slidesVideo.brief')}
        placeholder={t('slidesVideo.brief')}
        onChange={({ target }) => {
          // `brief` is still the text of the last render, so the helper gets the text before and
          // after the change along with the limit.
          tellWhenFull(brief, target.value, LONGEST_BRIEF);
          changeFlow(flowKey, { brief: target.value });
        }}
      />
      <footer className="sv-foot">
        <Button look="outline" onClick={() => picker.current?.click()}>
          <FileUp size={16} aria-hidden="true" />
          {t('slidesVideo.sources.upload')}
        </Button>
        <Button look="primary" disabled={!canPlan(flow)} onClick={() => void planVideo(flowKey, host)}>
          {t('slidesVideo.plan')}
        </Button>
      </footer>
    </>
  );
}

/**
 * Cancelling leads back to the sources by the same call as the back button of the storyboard step;
 * the flow isn't closed.
 */
function Planning({ flowKey }: StepProps): ReactNode {
  const { t } = useTranslation();
  return (
    <>
      <p className="sv-hint" role="status">
        <span className="ds-spinner" aria-hidden="true" />
        {t('slidesVideo.planning')}
      </p>
      <footer className="sv-foot">
        <Button look="outline" onClick={() => backToSources(flowKey)}>
          {t('common.cancel')}
        </Button>
      </footer>
    </>
  );
}

function Scenes({ flowKey, flow, host }: StepProps): ReactNode {
  const { t } = useTranslation();
  const { storyboard, plan } = flow;
  // Zero while there is no storyboard, or when each scene is left out; the button that starts the
  // film is disabled then.
  const count = storyboard?.scenes.filter(({ include }) => include).length ?? 0;
  // The `|| 1` keeps an empty or missing storyboard from dividing zero by zero, which would put
  // NaN into the length shown.
  const share = count / (storyboard?.scenes.length || 1);
  // The plan's estimate is scaled by the number of scenes, as if they were equally long. With 4 of
  // 10 scenes included and an estimate of 200 seconds, the share is 0.4 and 80 seconds are shown.
  const length = clockOf((plan?.estimateSeconds ?? 0) * share);
  return (
    <>
      <StoryboardEditor flowKey={flowKey} flow={flow} api={host.api ?? slidesVideoApi} />
      <footer className="sv-foot">
        <span>{t('slidesVideo.about', { count, length })}</span>
        <Button look="outline" onClick={() => backToSources(flowKey)}>
          {t('slidesVideo.back')}
        </Button>
        <Button look="primary" disabled={count === 0} onClick={() => void startVideo(flowKey, host)}>
          {t('slidesVideo.make')}
        </Button>
      </footer>
    </>
  );
}

function Making({ flowKey, flow, host }: StepProps): ReactNode {
  const { t } = useTranslation();
  // Before the first status arrives, or when it has no progress, this reads as queued with 0 of 0.
  const { stage = 'queued', done = 0, total = 0 } = flow.status?.progress ?? {};
  // A stage that has no words of its own gets the general ones, so the key itself doesn't reach
  // the screen.
  const said = t(`slidesVideo.stage.${stage}`, { defaultValue: t('slidesVideo.stage.other') });
  // With a total of 0 the bar gets no value, which makes it indeterminate, and a `max` of 1,
  // because 0 isn't valid there. With 3 of 12 it is a quarter full and the text says 3/12.
  // Cancelling has to wait for a job id.
  return (
    <>
      <p className="sv-hint" role="status">
        {said}
        {total > 0 && <span className="sv-count">{`${done}/${total}`}</span>}
      </p>
      <progress
        className="sv-progress"
        aria-label={said}
        max={total || 1}
        value={total > 0 ? done : undefined}
      />
      <footer className="sv-foot">
        <span>{t('slidesVideo.making.leave')}</span>
        <Button look="outline" disabled={!flow.jobId} onClick={() => void cancelVideo(flowKey, host)}>
          {t('common.cancel')}
        </Button>
      </footer>
    </>
  );
}

/**
 * Codes without words of their own fall back to a general sentence, so a new code needs no change
 * here.
 */
function problemWords(code: string, t: Translate): string {
  return t(`slidesVideo.error.${code}`, { defaultValue: t('slidesVideo.error.other') });
}
