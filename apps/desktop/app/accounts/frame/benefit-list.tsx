// What an account brings.
import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import { SIGNUP_BENEFITS } from '../../core/sign-in/entry.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import './frame.css';

export function BenefitList(): ReactNode {
  const { t } = useTranslation();
  return (
    <ul className="au-benefits">
      {SIGNUP_BENEFITS.map((key) => (
        <li key={key}>
          <Check size={16} aria-hidden="true" />
          {t(key)}
        </li>
      ))}
    </ul>
  );
}
