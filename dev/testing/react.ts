/** React then expects that tests wrap what changes a screen in `act`, and carries it out by its end. */
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
