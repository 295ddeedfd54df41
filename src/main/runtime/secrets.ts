const secrets = new Set<string>();

/** From now on no text of the runtime shows this value. */
export function keepSecret(value: string): void {
  if (value) secrets.add(value);
}

/** A text for a log or the user. Servers and libraries like to repeat what they refuse. */
export function withoutSecrets(text: string): string {
  let shown = text;
  for (const secret of secrets) shown = shown.replaceAll(secret, "[secret]");
  return shown;
}

export const failureText = (failure: unknown): string =>
  withoutSecrets(failure instanceof Error ? failure.message : String(failure));
