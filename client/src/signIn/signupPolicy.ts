/** Whether a server's answer to a sign-up means that the address has to be confirmed first. */
export const signupRequiresEmailVerification = (body: unknown): boolean =>
  Object(body).token === null;
