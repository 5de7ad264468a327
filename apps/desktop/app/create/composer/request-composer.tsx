// Where people say what they want made. What they type is kept until it is built.
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { useRotatingPlaceholderState } from '../../ai-partner/prompts/rotation.ts';
import type { CreateKindKey } from '../../core/kinds/kinds.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { kindExamples } from '../doors/kind-examples.ts';
import { MAX_PROMPT_CHARS } from '../links/prompt-limits.ts';
import { composerKeyDown } from './composer-keys.ts';
import { FullNote } from './full-note.tsx';
import { RequestHeadline } from './headline.tsx';
import { ContentTypeChips } from './other-kinds.tsx';
import { RequestBox } from './request-box.tsx';
import { builtRequest, forgetStreamRequest, keepStreamRequest, recallRequest } from './request-recall.ts';
import { useWarmIntake } from './warm-intake.ts';
import './composer.css';

export interface RequestComposerProps {
  /** What it begins with, when that is more than what is kept. */
  seed?: string;
  kinds: readonly CreateKindKey[];
  isBusy: boolean;
  onCreate(prompt: string, kind: CreateKindKey | null): void;
  /** The control for files and links that the request is about. */
  materials?: ReactNode;
  /** Without a headline, for a place that has its own. */
  isPlain?: boolean;
}

export function RequestComposer(props: RequestComposerProps): ReactNode {
  const { seed = '', kinds, isBusy, onCreate, materials, isPlain } = props;
  const { t, locale } = useTranslation();
  const [kept] = useState(() => {
    const typed = recallRequest();
    // A request that comes back is still of the kind that was chosen for it.
    return !seed || typed?.text.trim() === seed.trim() ? typed : { text: seed, kind: undefined };
  });
  const [value, setText] = useState(kept?.text.slice(0, MAX_PROMPT_CHARS) ?? '');
  const [kind, setKind] = useState<CreateKindKey | null>(
    kept?.kind && kinds.includes(kept.kind) ? kept.kind : null,
  );
  const field = useRef<HTMLTextAreaElement>(null);
  const examples = useMemo(() => kindExamples(kind, t), [kind, t]);
  const { text: placeholder, currentTarget } = useRotatingPlaceholderState(examples, value !== '');
  const canSend = value.trim() !== '' && !isBusy;
  useWarmIntake();
  useEffect(() => {
    if (value.trim()) keepStreamRequest({ text: value, kind: kind ?? undefined });
  }, [value, kind]);

  useEffect(
    () => builtRequest.subscribe(() => setText((now) => (now.trim() === builtRequest.get()?.text ? '' : now))),
    [],
  );

  const write = (next: string) => {
    setText(next);
    if (!next.trim()) forgetStreamRequest();
  };
  const submit = () => onCreate(value.trim(), kind);
  const pick = (prompt: string, next: CreateKindKey) => {
    setKind(next);
    if (!value.trim()) write(prompt.replace(/…$/, ' '));
    field.current?.focus();
  };

  return (
    <div className="rq">
      {!isPlain && <RequestHeadline text={t('welcome.headingPrefix')} />}
      <RequestBox
        field={field}
        value={value}
        kind={kind}
        placeholder={placeholder}
        takesTab={value === '' && currentTarget !== ''}
        isBusy={isBusy}
        canSend={canSend}
        // A picture is drawn from words alone.
        materials={kind === 'image' || kind === 'infographic' ? undefined : materials}
        onWrite={write}
        onKeyDown={(event) =>
          composerKeyDown(event, {
            value,
            setValue: write,
            canSend,
            submit,
            suggestion: { placeholder, currentTarget },
          })
        }
        onClearKind={() => setKind(null)}
        onSend={submit}
      />
      <FullNote text={value} />
      {isBusy && (
        <p className="rq-also" role="status">
          {t('aiStatus.busy')}
        </p>
      )}
      {!kind && kinds.length > 1 && (
        <p className="rq-also">
          {t('welcome.also')} <ContentTypeChips also={kinds} locale={locale} surface="home" onPick={pick} />
        </p>
      )}
    </div>
  );
}
