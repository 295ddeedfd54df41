type AnyCall = (...args: never[]) => unknown;

/** A request that the host answers: `api.quit()` resolves with the handler's result. */
export interface Request<Call extends AnyCall> {
  kind: "request";
  channel: string;
  call?: Call;
}

/** A message to the host that gets no reply. */
export interface Message<Value> {
  kind: "message";
  channel: string;
  value?: Value;
}

/** Something the host tells the page: the method subscribes and returns the unsubscribe function. */
export interface HostEvent<Payload> {
  kind: "event";
  channel: string;
  payload?: Payload;
}

export type Operation = Request<AnyCall> | Message<unknown> | HostEvent<unknown>;

export const request = <Call extends AnyCall>(channel: string): Request<Call> => ({
  kind: "request",
  channel,
});

export const message = <Value>(channel: string): Message<Value> => ({ kind: "message", channel });

export const event = <Payload = void>(channel: string): HostEvent<Payload> => ({
  kind: "event",
  channel,
});

type Method<Op> =
  Op extends Request<infer Call>
    ? (...args: Parameters<Call>) => Promise<Awaited<ReturnType<Call>>>
    : Op extends Message<infer Value>
      ? (value: Value) => void
      : Op extends HostEvent<infer Payload>
        ? (listener: (payload: Payload) => void) => () => void
        : { [Name in keyof Op]: Method<Op[Name]> };

/** The object that the page calls, shaped like the table of operations it is made from. */
export type ApiOf<Table> = { [Name in keyof Table]: Method<Table[Name]> };
