// The way down to what the answers are of. A press on a name shows the answers there.
import { ChevronRight } from 'lucide-react';
import { Fragment, type ReactNode, useEffect, useState } from 'react';
import type { ScopeInfo } from '#shared/responses/routes.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { askAnswers } from './ask-answers.ts';
import { type ResponsesScope, scopeIn } from './scope.ts';

export interface Crumb {
  name: string;
  /** Where a press leads; none for the last one, and where nobody knows. */
  scope: ResponsesScope | null;
}

/** What a name stands for is only known when each of them has one. */
export function crumbsOf({ breadcrumb, nodes }: Partial<ScopeInfo>, pageName: string): Crumb[] {
  const given = Array.isArray(breadcrumb) && breadcrumb.length > 0 ? breadcrumb : [pageName];
  const names = given.filter((name) => typeof name === 'string' && name !== '');
  const known = Array.isArray(nodes) && nodes.length === names.length ? nodes : null;
  return names.map((name, at) => {
    const node = at < names.length - 1 ? known?.[at] : undefined;
    return { name, scope: node?.id ? scopeIn(`${node.type}:${node.id}`) : null };
  });
}

const OWN_WORDS: Partial<Record<string, string>> = {
  'Main Page': 'tree.mainPage',
  'Public Main Page': 'tree.publicMainPage',
};

interface BreadcrumbProps {
  base: string;
  pageName: string;
  onFollow(scope: ResponsesScope): void;
}

export function Breadcrumb({ base, pageName, onFollow }: BreadcrumbProps): ReactNode {
  const { t } = useTranslation();
  const [info, setInfo] = useState<Partial<ScopeInfo>>({});
  useEffect(() => {
    const stop = new AbortController();
    askAnswers(base, 'GET /scope-info', {}, { signal: stop.signal, silent: true })
      .then((answer) => !stop.signal.aborted && setInfo(answer ?? {}))
      .catch(() => {});
    return () => stop.abort();
  }, [base]);
  const crumbs = crumbsOf(info, pageName);
  // The title says it already.
  if (crumbs.length < 2) return null;
  return (
    <nav className="resp-crumbs" aria-label={t('publish.scope')}>
      {crumbs.map(({ name, scope }, at) => {
        const key = Object.hasOwn(OWN_WORDS, name) ? OWN_WORDS[name] : undefined;
        const shown = key ? t(key, { defaultValue: name }) : name;
        return (
          <Fragment key={at}>
            {at > 0 && <ChevronRight size={13} aria-hidden="true" />}
            {scope ? (
              <button
                type="button"
                data-testid="responses-crumb-link"
                title={t('publish.crumbOpenScope', { name: shown })}
                onClick={() => onFollow(scope)}
              >
                {shown}
              </button>
            ) : (
              <span data-leaf={at === crumbs.length - 1 || undefined} dir="auto">
                {shown}
              </span>
            )}
          </Fragment>
        );
      })}
    </nav>
  );
}
