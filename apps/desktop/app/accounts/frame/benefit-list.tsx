// What an account brings, in words where no picture shows it.
import { Check } from 'lucide-react';
import { type ReactNode, useContext } from 'react';
import { SIGNUP_BENEFITS } from '../../core/sign-in/entry.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { AuthShowcaseContext } from './auth-showcase.ts';
import './frame.css';

export function BenefitList(): ReactNode {
  const { t } = useTranslation();
  if (useContext(AuthShowcaseContext)) return null;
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
