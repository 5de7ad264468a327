// Where a visitor says what they need.
import { ArrowUp } from 'lucide-react';
import { type ReactNode, useCallback, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { trackFeedSection } from '../../core/analytics/feed-sections.ts';
import { track } from '../../core/analytics/track.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { type CreateKindKey, kindLabelKey } from '../../core/kinds/kinds.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { Chip } from '../../core/kit/controls/chip.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { RequestField } from '../../core/kit/request/request-field.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { composerKeyDown } from '../../create/composer/composer-keys.ts';
import { FullNote } from '../../create/composer/full-note.tsx';
import { kindExamples } from '../../create/doors/kind-examples.ts';
import { MAX_PROMPT_CHARS } from '../../create/links/prompt-limits.ts';
import type { PublicAvailability } from '../public-flags.ts';
import type { FilesAhead } from './given-files.tsx';
import { HeroAsks } from './hero-asks.tsx';
import { keepWords, keptWords } from './kept-words.ts';
import { type HomeKind, kindChips, pickedKind, VIDEO_SLIDES_KIND } from './kind-chips.ts';
import { useMayGiveFiles } from './may-give-files.ts';
import './prompt-box.css';
import { useRestored } from './restored.ts';
import { type FeedPrompt, sendPrompt } from './submit-prompt.ts';
import { useTypedPlaceholder } from './typed-placeholder.ts';

/**
 * Holds the place of GivenFiles in the row, also for whoever may not give files.
 */
const FilesRoom = () => <span className="fp-files" />;
const GivenFiles = lazyNamed(() => import('./given-files.tsx'), 'GivenFiles', FilesRoom);

export interface PromptBoxProps {
  /**
   * motionExplainers decides whether there is a chip for videos, chat whether that chip goes on to
   * slides.
   */
  flags: PublicAvailability;
  onSpaCreate?: FeedPrompt['onSpaCreate'];
}

export function PromptBox({ flags, onSpaCreate }: PromptBoxProps): ReactNode {
  const { t } = useTranslation();
  const field = useRef<HTMLTextAreaElement>(null);
  // Passed as a function, so storage is read once, on mount: words typed before a reload are there
  // again.
  const [aiPrompt, setAiPrompt] = useState(keptWords);
  const [homeKind, setHomeKind] = useState<HomeKind>(null);
  const [isSubmitting, setSubmitting] = useState(false);
  /** What a chip has written: only that is replaced by the next one. */
  const written = useRef('');
  // Kept the same between renders, since HeroAsks works out its own examples anew whenever this
  // array changes.
  const chips = useMemo(() => kindChips(flags.motionExplainers), [flags.motionExplainers]);
  // Null asks for the general examples; 'video' and 'video-slides' both ask for those of
  // 'explainer'.
  const examples = useMemo(() => kindExamples(homeKind && 'explainer', t), [homeKind, t]);
  // Spaces alone already hold the examples, though canSend trims them away and stays false.
  const placeholder = useTypedPlaceholder(field, examples, aiPrompt !== '');
  const canSend = aiPrompt.trim() !== '' && !isSubmitting;
  const mayGiveFiles = useMayGiveFiles();
  // State and not a ref: GivenFiles has to render again once the element below the box exists.
  const [chosenFiles, setChosenFiles] = useState<HTMLElement | null>(null);
  const files = useRef<FilesAhead>(null);
  // After a successful send isSubmitting stays true, because the page is about to go. A page
  // brought back from the browser's cache would otherwise still be busy, and could send nothing.
  useRestored(() => {
    files.current?.takeBack();
    setSubmitting(false);
  });

  const submitAiPrompt = async () => {
    const prompt = aiPrompt.trim();
    if (!prompt || isSubmitting) return;
    setSubmitting(true);
    try {
      // Goes first because the request carries the ids. Without GivenFiles there is no ref,
      // materialIds is undefined, and sendPrompt takes an empty list.
      const materialIds = await files.current?.send();
      await sendPrompt({ prompt, runKind: homeKind, materialIds, onSpaCreate });
      // Only after sendPrompt has resolved: if it rejects, the words stay in the tab and in the
      // field.
      keepWords('');
    } catch (error) {
      showToast((error as Error).message || t('feed.toast.couldNotGetStarted'), { kind: 'error' });
      files.current?.takeBack();
      setSubmitting(false);
    }
  };

  const change = useCallback((text: string) => {
    // A chip's untouched text is not the visitor's own, so it is not kept and a reload does not
    // bring it back. One more letter makes the two differ, and then the whole text is kept.
    keepWords(text === written.current ? '' : text);
    setAiPrompt(text);
  }, []);
  const write = useCallback(
    (text: string) => {
      // The new value must be in the element before the caret is set. Without the flush the range
      // would be cut to the length of the old text, and the caret would not stand at the end.
      flushSync(() => change(text));
      field.current?.focus();
      field.current?.setSelectionRange(text.length, text.length);
    },
    [change],
  );
  const onPick = (type: CreateKindKey) => {
    trackFeedSection('chips', 'click', 'kinds', null, type.toLowerCase());
    const { kind, promptKey } = pickedKind(type, { chips, kind: homeKind, hasChat: flags.chat });
    setHomeKind(kind);
    if (kind === 'video') track('create_flow_chosen', { properties: { what: 'video', from: 'home_chip' } });
    // The last step of the videos chip, back to none, ends here: the kind is already reset, and
    // the words stay.
    if (!promptKey) return;
    // Text that a chip wrote and nobody changed counts as not own, as do mere spaces, so the next
    // chip may replace it.
    const isOwn = aiPrompt.trim() !== '' && aiPrompt !== written.current;
    // A text such as "Write about…" becomes "Write about ", ready to be typed on. It is set before
    // write, because change compares the text with it.
    if (!isOwn) written.current = t(promptKey).replace(/…$/, ' ');
    // Own words are written again unchanged, which brings the focus and puts the caret at their
    // end.
    write(isOwn ? aiPrompt : written.current);
  };
  // An accepted example differs from what a chip wrote, so it is kept like typed words, and a
  // later chip leaves it alone.
  const onAcceptSuggestion = (text: string) => {
    trackFeedSection('prompt', 'accept', 'suggestion');
    write(text);
  };

  return (
    <div className="fp">
      <HeroAsks chips={chips} placeholder={placeholder} isWriting={aiPrompt !== ''} />
      <div className="ds-request fp-box" onClick={() => field.current?.focus()}>
        <RequestField
          ref={field}
          rows={2}
          data-testid="feed-prompt"
          aria-label={t('feed.prompt.label')}
          maxLength={MAX_PROMPT_CHARS}
          value={aiPrompt}
          onChange={(event) => change(event.target.value)}
          onKeyDown={(event) =>
            composerKeyDown(event, {
              value: aiPrompt,
              setValue: onAcceptSuggestion,
              canSend,
              submit: () => void submitAiPrompt(),
              suggestion: { placeholder: '', currentTarget: placeholder.snapshot().ghost },
            })
          }
        />
        {mayGiveFiles ? <GivenFiles slot={chosenFiles} ahead={files} /> : <FilesRoom />}
        <IconButton
          look="primary"
          label={t('feed.prompt.send')}
          testId="feed-send"
          busy={isSubmitting}
          disabled={!canSend && !isSubmitting}
          onClick={() => void submitAiPrompt()}
        >
          {!isSubmitting && <ArrowUp size={18} aria-hidden="true" />}
        </IconButton>
      </div>
      <div ref={setChosenFiles} className="fp-given" />
      <FullNote text={aiPrompt} />
      <div className="fp-chips" role="group" aria-label={t('feed.prompt.kinds')}>
        {chips.map(({ type, locks }) => (
          <Chip
            key={type}
            data-testid={`feed-kind-${type}`}
            isChosen={locks ? homeKind !== null : undefined}
            onClick={() => onPick(type)}
          >
            <span className="fp-kind">
              {locks && homeKind === VIDEO_SLIDES_KIND ? t('feed.kind.videoSlides') : t(kindLabelKey(type))}
            </span>
          </Chip>
        ))}
      </div>
    </div>
  );
}
