// The look of the rules' screens. They stand in threads, sheets and settings alike, and bring it along with the first of them.
import { type ReactNode, useInsertionEffect } from 'react';
import rememberCss from './remember.css?inline';
import rulesCss from './rules.css?inline';

const ID = 'rmb-style';

export function RememberStyle(): ReactNode {
  useInsertionEffect(() => {
    if (document.getElementById(ID)) return;
    const style = document.createElement('style');
    style.id = ID;
    style.textContent = rulesCss + rememberCss;
    document.head.append(style);
  }, []);
  return null;
}
