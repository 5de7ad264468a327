// Whether a text can be an email address.

export const EMAIL_SHAPE = /^[^\s@]+@[^\s@]+\.[^\s@.]{2,}$/;

export interface EmailProblem {
  field: 'email';
  /** Names the text that says it. */
  key: string;
}

/** Nothing when the address is good. */
export function validateSignupEmail(typed: string): EmailProblem | undefined {
  const email = typed.trim();
  if (!email) return { field: 'email', key: 'auth.emailRequired' };
  return EMAIL_SHAPE.test(email) ? undefined : { field: 'email', key: 'auth.emailInvalid' };
}
