/** A server has ended before it could be used. What it has said last may hold a key. */
export class ServerEndedError extends Error {
  constructor(readonly lastWords: string) {
    super("The server has ended");
  }
}
