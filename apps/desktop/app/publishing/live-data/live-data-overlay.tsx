// Chooses a source of live data and what it is asked with, shows what it answers now, and puts its box into the page.

import { type FormEvent, type ReactNode, useEffect, useId, useState } from 'react';
import { type LiveDataValues, liveDataLines } from '#shared/page/live-data.ts';
import type { LiveDataParameter, LiveDataSource } from '#shared/service/live-data.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog, QuietField } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { ask } from '../../core/service/ask.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { type LiveDataPreview, usePreview } from './use-preview.ts';
import './live-data-overlay.css';

export interface LiveDataOverlayProps {
  onInsert(sourceId: string, values: LiveDataValues): void;
  onClose(): void;
}

export function LiveDataOverlay({ onInsert, onClose }: LiveDataOverlayProps): ReactNode {
  const { t } = useTranslation();
  const form = useId();
  /** Undefined until they are known, null when they can't be read. */
  const [sources, setSources] = useState<LiveDataSource[] | null>();
  const [selected, setSelected] = useState<LiveDataSource | null>(null);
  const [values, setValues] = useState<Readonly<Record<string, string>>>({});
  const canInsert =
    selected?.parameters.every(({ name, isRequired }) => !isRequired || values[name]?.trim()) === true;
  const preview = usePreview(selected?.id, values, canInsert);
  const [tries, setTries] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another try reads again.
  useEffect(() => {
    let isWanted = true;
    ask('GET /live-data', {}).then(
      (answer) => isWanted && setSources(answer.sources),
      () => isWanted && setSources(null),
    );
    return () => {
      isWanted = false;
    };
  }, [tries]);

  const select = (source: LiveDataSource): void => {
    setSelected(source);
    const first = ({ isRequired, options }: LiveDataParameter) => (isRequired && options?.[0]?.value) || '';
    setValues(Object.fromEntries(source.parameters.map((one) => [one.name, first(one)])));
  };
  const insert = (event: FormEvent): void => {
    event.preventDefault();
    if (!selected || !canInsert) return;
    onInsert(selected.id, values);
    onClose();
  };

  return (
    <QuietDialog
      title={t('liveData.title')}
      subtitle={t('liveData.lede')}
      width={520}
      testId="live-data"
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button look="primary" type="submit" form={form} disabled={!canInsert} testId="live-data-insert">
            {t('liveData.insert')}
          </Button>
        </>
      }
    >
      <form id={form} className="lvd-form" onSubmit={insert}>
        {sources === undefined && <Skeleton w="100%" h={88} />}
        {sources === null && (
          <p role="alert">
            {t('liveData.unread')}{' '}
            <Button look="outline" onClick={() => setTries(tries + 1)}>
              {t('common.retry')}
            </Button>
          </p>
        )}
        {sources?.length === 0 && <p>{t('liveData.none')}</p>}
        {sources && sources.length > 0 && (
          <fieldset className="lvd-sources">
            <legend>{t('liveData.source')}</legend>
            {sources.map((source, place) => (
              <label key={source.id}>
                <input
                  type="radio"
                  name={form}
                  data-autofocus={place === 0 ? '' : undefined}
                  checked={selected?.id === source.id}
                  onChange={() => select(source)}
                />
                <strong>{source.name}</strong>
                <small>{source.description}</small>
              </label>
            ))}
          </fieldset>
        )}
        {selected?.parameters.map((parameter) => (
          <ParameterField
            key={`${selected.id} ${parameter.name}`}
            parameter={parameter}
            value={values[parameter.name] ?? ''}
            onChange={(value) => setValues({ ...values, [parameter.name]: value })}
          />
        ))}
        {selected && canInsert && <Preview {...preview} />}
      </form>
    </QuietDialog>
  );
}

function ParameterField(props: {
  parameter: LiveDataParameter;
  value: string;
  onChange(value: string): void;
}): ReactNode {
  const { parameter, value, onChange } = props;
  const { label, isRequired, options, placeholder } = parameter;
  const { t } = useTranslation();
  const id = useId();
  return (
    <QuietField label={isRequired ? label : t('liveData.optional', { label })} htmlFor={id}>
      {options ? (
        <select id={id} className="ds-field" value={value} onChange={(event) => onChange(event.target.value)}>
          {!isRequired && <option value="">–</option>}
          {options.map((option) => (
            <option key={option.value} value={option.value}>
              {option.label}
            </option>
          ))}
        </select>
      ) : (
        <input
          id={id}
          className="ds-field"
          dir="auto"
          placeholder={placeholder}
          value={value}
          onChange={(event) => onChange(event.target.value)}
        />
      )}
    </QuietField>
  );
}

function Preview({ preview, previewError, previewing }: LiveDataPreview): ReactNode {
  const { t } = useTranslation();
  const lines = liveDataLines(preview?.data);
  return (
    <div className="lvd-preview" aria-live="polite" aria-busy={previewing} data-testid="live-data-preview">
      {previewError && <p>{previewError}</p>}
      {!previewError && !preview && <p>{t('common.loading')}</p>}
      {preview && lines.length === 0 && <p>{t('liveData.empty')}</p>}
      <dl>
        {lines.map(({ label, value }) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd dir="auto">{value}</dd>
          </div>
        ))}
      </dl>
    </div>
  );
}
