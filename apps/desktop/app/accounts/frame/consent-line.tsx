// What people agree to by making an account, with the two documents it is about.
import { Fragment, type ReactNode } from 'react';
import { linkForOthers } from '../../core/service/link-for-others.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';

export function ConsentLine({ className }: { className?: string }): ReactNode {
  const { t } = useTranslation();
  return <p className={className}>{renderLegalConsent(t('signup.consent'), t)}</p>;
}

/** In the template, "{terms}" and "{privacy}" stand for the links. */
export function renderLegalConsent(template: string, t: Translate): ReactNode[] {
  const links: Record<string, ReactNode> = {
    '{terms}': legalLink('/terms', t('auth.termsOfService')),
    '{privacy}': legalLink('/privacy', t('auth.privacyPolicy')),
  };
  return template
    .split(/(\{terms\}|\{privacy\})/)
    .map((piece, at) => <Fragment key={at}>{Object.hasOwn(links, piece) ? links[piece] : piece}</Fragment>);
}

function legalLink(path: string, name: string): ReactNode {
  return (
    <a href={linkForOthers(path)} target="_blank" rel="noopener noreferrer">
      {name}
    </a>
  );
}
