// Passwords, keys and codes.

import type { PaperText } from '../kinds/paper-text.ts';
import { termList, termsIn } from '../kinds/terms.ts';
import { KEY_WORDS, PASSWORD_WORDS } from '../secret-words.ts';

const SECRET_NAME_RE =
  /^\.?env(?:\.(?!example|sample|template)[a-z]+)?$|(?<!\p{L})(?:id_(?:rsa|dsa|ecdsa|ed25519)(?!\.pub)|passwords?(?![ _-]{1,3}(?:policy|policies|rules|reset|strength|manager|guide|tips|requirements))|passcodes?|credentials|secrets|seed phrase|recovery (?:codes?|key|phrase)|backup codes|api keys?|mat khau|contrasenas?|mots? de passe|passworter|senhas?|wachtwoorden|hasla|пароли|sifreler)(?!\p{L})|\.(?:pem|p12|pfx|kdbx|ppk|jks|keystore)$|(?:private|server|ssl|tls|rsa|host)[^/]{0,20}\.key$/u;
const PRIVATE_KEY_RE = /-----begin [a-z0-9 ]{0,30}private key(?: block)?-----/;
const API_KEY_RE =
  /(?<![a-z0-9_-])(?:(?:sk|pk|rk)_(?:live|test)_[a-z0-9]{16,}|sk-[a-z0-9_-]{20,}|gh[pousr]_[a-z0-9]{30,}|github_pat_[a-z0-9_]{30,}|glpat-[a-z0-9_-]{18,}|xox[abprs]-[a-z0-9-]{20,}|(?:akia|asia)[a-z0-9]{16}(?![a-z0-9])|aiza[a-z0-9_-]{30,}|eyj[a-z0-9_-]{10,}\.eyj[a-z0-9_-]{10,})/;
const ENV_SECRET_RE =
  /(?:secret|token|passw(?:or)?d|api_?key|access_?key|private_?key|credentials?)[a-z0-9_]{0,40}["']?[ \t]{0,3}[=:][ \t]{0,3}["']?([^\s"',;]{6,200})/g;
const PASSWORD_LABEL = termList(`${PASSWORD_WORDS}|${KEY_WORDS}`);
const PASSWORD_RE =
  /["']?[ \t]{0,3}(?:[:：=][ \t]{0,3}|(?:\p{L}{1,12} ){0,2}(?:is|la) )["'“]?([^\s"'”]{1,200})/uy;
/** What stands in a form, a guide or an example where the secret would be. */
const SECRET_PLACEHOLDER_RE =
  /^(?:[*•·x.…_#-]+|<.*|\$\{?.*|\{\{.*|%.*|\[.*|\(.*|(?:your|my|enter|insert|example|sample|change|replace|process|os|env|config|settings|import|getenv)(?:[-_.].*|me|this)?|none|null|undefined|n\/a|required|optional|hidden|forgotten|incorrect|correct|wrong|invalid|expired|protected|needed|empty|blank|same|sent|must|should|shall|will|can|may|is|are|not|the|that|this|with|when|please|use|see|at|minimum|between|string|text|number|boolean|phai|bat buoc|khong|duoc|vui|nhap|sai|dung|can)$/u;

export function hasSecret({ folded, words }: PaperText, name: string): boolean {
  if (SECRET_NAME_RE.test(name.trim()) || PRIVATE_KEY_RE.test(folded) || API_KEY_RE.test(folded)) return true;
  const isAssigned = folded
    .matchAll(ENV_SECRET_RE)
    .some(([, value]) => !SECRET_PLACEHOLDER_RE.test(value!) && !/^(?:true|false|\d+)$/.test(value!));
  return isAssigned || termsIn(PASSWORD_LABEL, words).some(([, end]) => hasValueAt(folded, end));
}

function hasValueAt(folded: string, at: number): boolean {
  PASSWORD_RE.lastIndex = at;
  const value = (PASSWORD_RE.exec(folded)?.[1] ?? '').replace(/[.,;:]+$/, '');
  return value.length >= 4 && !SECRET_PLACEHOLDER_RE.test(value);
}
