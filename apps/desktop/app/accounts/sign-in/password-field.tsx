// A password, which can be looked at while it is typed.
import { Eye, EyeOff } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { QuietField, quietInputClass } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import './auth-screen.css';

export interface PasswordFieldProps {
  label: string;
  value: string;
  onChange(value: string): void;
  /** It is being chosen: the browser may propose one. */
  isNew?: boolean;
  hint?: string;
  problem?: ReactNode;
  problemId?: string;
  readOnly?: boolean;
}

export function PasswordField(props: PasswordFieldProps): ReactNode {
  const { label, value, onChange, isNew, hint, problem, problemId, readOnly } = props;
  const { t } = useTranslation();
  const [isShown, setShown] = useState(false);
  const [fieldId, hintId] = [useId(), useId()];
  return (
    <QuietField label={label} htmlFor={fieldId}>
      <div className="as-password">
        <input
          id={fieldId}
          type={isShown ? 'text' : 'password'}
          name="password"
          dir="ltr"
          autoComplete={isNew ? 'new-password' : 'current-password'}
          autoCapitalize="none"
          spellCheck={false}
          className={quietInputClass}
          value={value}
          readOnly={readOnly}
          aria-invalid={problem ? true : undefined}
          aria-describedby={`${problemId ?? ''} ${hintId}`.trim()}
          onChange={(event) => onChange(event.target.value)}
        />
        <IconButton
          label={t(isShown ? 'signIn.hidePassword' : 'signIn.showPassword')}
          onClick={() => setShown(!isShown)}
        >
          {isShown ? <EyeOff size={16} /> : <Eye size={16} />}
        </IconButton>
      </div>
      {problem}
      {hint && !problem && (
        <small id={hintId} className="as-hint">
          {hint}
        </small>
      )}
    </QuietField>
  );
}
