// The product's name in the brand's type, and a link home where one is wanted.

import type { ReactNode } from 'react';
import { useBranding } from '../../account/branding.ts';
import './marks.css';

interface WordmarkProps {
  headClass?: string;
  accentClass?: string;
  homeHref?: string;
  homeLabel?: string;
}

export function BrandWordmark(props: WordmarkProps): ReactNode {
  const { headClass = 'text-brand-teal', accentClass = 'text-text-primary', homeHref, homeLabel } = props;
  const { name } = useBranding();
  const words = splitCamelBrand(name);
  const text = words ? (
    <>
      <span className={headClass}>{words[0]}</span>
      <span className={accentClass}>{words[1]}</span>
    </>
  ) : (
    <span className={accentClass}>{name}</span>
  );
  if (!homeHref) return <span className="ds-wordmark">{text}</span>;
  return (
    <a className="ds-wordmark" href={homeHref} aria-label={homeLabel ?? `Go to ${name} home`}>
      {text}
    </a>
  );
}

/** The two words of a name such as "BlueDesk"; null for every other name. */
export function splitCamelBrand(name: string): [string, string] | null {
  const words = /^(\p{Lu}\p{Ll}+)(\p{Lu}\p{Ll}+)$/u.exec(name);
  return words ? [words[1]!, words[2]!] : null;
}
