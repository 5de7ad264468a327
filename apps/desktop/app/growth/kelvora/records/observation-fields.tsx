// The fields of an observation.
import type { ReactNode } from 'react';
import { DIRECTIONS, OBSERVATION_TYPES, STRENGTHS } from '#shared/service/growth/kelvora.ts';
import { type FieldProps, FormField } from '../../../core/form/form-field.tsx';
import { canBeKelvora } from '../model/board-items.ts';
import { labelOf } from '../model/labels.ts';
import { type ObservationDraft, REQUIRED } from './observation-draft.ts';

export interface ObservationFieldsProps {
  draft: ObservationDraft;
  /** They are marked. */
  missing: readonly string[];
  /**
   * Gets the whole draft with one field replaced, not the change alone.
   */
  onChange(draft: ObservationDraft): void;
}

export function ObservationFields({ draft, missing, onChange }: ObservationFieldsProps): ReactNode {
  // Builds one labelled control for a key of the draft. What FormField hands over is spread first,
  // so the name, class, value and handler set here win over it. The name reaches the element
  // itself, and the drawer looks for it there when it moves the focus to a missing field.
  const field = (
    name: keyof ObservationDraft,
    label: string,
    control: (props: ControlProps) => ReactNode,
    hint?: string,
  ): ReactNode => (
    <FormField
      label={label}
      hint={hint}
      required={(REQUIRED as readonly string[]).includes(name)}
      invalid={missing.includes(name)}
    >
      {(props) =>
        control({
          ...props,
          name,
          className: 'ds-field',
          value: draft[name],
          // The type checker does not tie the value to the field behind a computed key. What keeps
          // direction, type and strength within their words is that Choice offers nothing else.
          onChange: ({ target }) => onChange({ ...draft, [name]: target.value }),
        })
      }
    </FormField>
  );
  return (
    <>
      {field('title', 'Title', (props) => (
        <input {...props} placeholder="What you observed, in one line" />
      ))}
      {field('description', 'Description', (props) => (
        <textarea {...props} rows={3} />
      ))}
      {field('source', 'Source', (props) => (
        <input {...props} placeholder="Where, when, or from whom" />
      ))}
      {field(
        'type',
        'Kind',
        (props) => (
          <Choice {...props} words={OBSERVATION_TYPES} />
        ),
        canBeKelvora(draft.type) ? 'Yes, this kind can reach the top rung.' : undefined,
      )}
      {field('direction', 'Direction', (props) => (
        <Choice {...props} words={DIRECTIONS} empty="Choose" />
      ))}
      {field('strength', 'Strength', (props) => (
        <Choice {...props} words={STRENGTHS} />
      ))}
      {field(
        'limits',
        'Limits',
        (props) => (
          <textarea {...props} rows={3} />
        ),
        'What it can’t tell you, one on each line.',
      )}
    </>
  );
}

interface ControlProps extends FieldProps {
  name: string;
  className: string;
  value: string;
  /**
   * Asks for no more than an input, a textarea and a select have in common, so the same props can
   * be spread on each of them.
   */
  onChange(event: { target: { value: string } }): void;
}

function Choice({
  words,
  empty,
  ...props
}: ControlProps & { words: readonly string[]; empty?: string }): ReactNode {
  // The direction starts as '', and no word matches that. Without the empty option the browser
  // would show the first word as if it were chosen, while missingIn still counted the field as
  // missing. Type and strength start with a word and need no such option.
  return (
    <select {...props}>
      {empty && <option value="">{empty}</option>}
      {words.map((word) => (
        <option key={word} value={word}>
          {labelOf(word)}
        </option>
      ))}
    </select>
  );
}
