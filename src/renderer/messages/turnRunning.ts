import { createContext, useContext } from "react";

const TurnRunningContext = createContext(false);

/** Tells what stands in a conversation whether one of its turns runs. */
export const TurnRunningProvider = TurnRunningContext.Provider;

export const useIsTurnRunning = () => useContext(TurnRunningContext);
