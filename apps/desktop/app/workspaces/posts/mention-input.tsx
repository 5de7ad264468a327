// A text field in which an at sign offers people to mention.
import { Users } from 'lucide-react';
import { type ComponentProps, type KeyboardEvent, type ReactNode, useId, useRef, useState } from 'react';
import { EVERYONE, type Mention } from '#shared/service/posts.ts';
import type { WorkspaceMember } from '#shared/service/workspace-admin.ts';
import { quietAvatarColor, UserAvatar } from '../../core/kit/people/user-avatar.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { type MentionChoice, mentionChoices, mentionQueryAt } from './mentions.ts';

interface MentionInputProps extends Omit<ComponentProps<'textarea'>, 'onChange' | 'value'> {
  value: string;
  members: readonly WorkspaceMember[];
  onChange(text: string): void;
  onMention(mention: Mention): void;
}

export function MentionInput(props: MentionInputProps): ReactNode {
  const { value, members, onChange, onMention, onKeyDown, ...more } = props;
  const { t } = useTranslation();
  const id = useId();
  const field = useRef<HTMLTextAreaElement>(null);
  /** Where the caret stands; null while text is selected or the field is left. */
  const [caret, setCaret] = useState<number | null>(null);
  /** The at sign whose list was closed. */
  const [closedAt, setClosedAt] = useState<number | null>(null);
  const [place, setPlace] = useState(0);
  const query = caret === null || more.readOnly ? null : mentionQueryAt(value, caret);
  const choices = query && query.from !== closedAt ? mentionChoices(query.text, members) : [];
  const highlighted = choices[Math.min(place, choices.length - 1)];

  const follow = ({ value: text, selectionStart, selectionEnd }: HTMLTextAreaElement): void => {
    const isCaret = selectionStart === selectionEnd;
    setCaret(isCaret ? selectionStart : null);
    const next = isCaret ? mentionQueryAt(text, selectionStart) : null;
    if (next?.from !== query?.from || next?.text !== query?.text) setPlace(0);
    if (next?.from !== closedAt) setClosedAt(null);
  };
  const pick = ({ id: person, label }: MentionChoice): void => {
    field.current!.focus();
    field.current!.setSelectionRange(query!.from, caret!);
    onMention({ id: person, label });
    // As if it were typed, so that it can be undone. The change is heard of below.
    document.execCommand('insertText', false, `@${label} `);
  };
  const handleKey = (event: KeyboardEvent<HTMLTextAreaElement>): void => {
    const move = { ArrowDown: 1, ArrowUp: choices.length - 1 }[event.key];
    const picks = event.key === 'Enter' || event.key === 'Tab';
    const isOurs = move !== undefined || picks || event.key === 'Escape';
    if (!highlighted || !isOurs || event.nativeEvent.isComposing) {
      onKeyDown?.(event);
      return;
    }
    event.preventDefault();
    event.stopPropagation();
    if (move !== undefined) setPlace((choices.indexOf(highlighted) + move) % choices.length);
    else if (picks) pick(highlighted);
    else setClosedAt(query!.from);
  };

  return (
    <div className="pm">
      <textarea
        {...more}
        ref={field}
        value={value}
        aria-autocomplete="list"
        aria-controls={highlighted && id}
        aria-activedescendant={highlighted && `${id}-${highlighted.id}`}
        onChange={({ currentTarget }) => {
          onChange(currentTarget.value);
          follow(currentTarget);
        }}
        onSelect={({ currentTarget }) => follow(currentTarget)}
        onBlur={() => setCaret(null)}
        onKeyDown={handleKey}
      />
      {highlighted && (
        <div id={id} className="pm-list" role="listbox" aria-label={t('workspacePosts.mentions')}>
          {choices.map((choice) => (
            <div
              key={choice.id}
              id={`${id}-${choice.id}`}
              role="option"
              tabIndex={-1}
              aria-selected={choice === highlighted}
              // The field keeps the focus.
              onPointerDown={(event) => event.preventDefault()}
              onClick={() => pick(choice)}
            >
              {choice.id === EVERYONE ? (
                <Users size={18} aria-hidden="true" />
              ) : (
                <UserAvatar
                  decorative
                  size={24}
                  name={choice.label}
                  avatarUrl={choice.avatarUrl}
                  color={quietAvatarColor(choice.id)}
                />
              )}
              <span dir="auto">{choice.label}</span>
              {choice.id === EVERYONE && <small>{t('workspacePosts.everyone')}</small>}
            </div>
          ))}
        </div>
      )}
    </div>
  );
}
