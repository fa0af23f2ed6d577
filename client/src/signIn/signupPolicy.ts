/** Whether the response to a sign-up requires the email address to be verified first. */
export const signupRequiresEmailVerification = (body: unknown): boolean =>
  Object(body).token === null;
