import { openAnswer } from "./answers/answerPage";
import { compare } from "./compare";

export const name =
  "The processor while an answer arrives at its usual pace, to the same text in plain paragraphs";
export const limit = 1.5;

/** Pieces as models send them, from the middle of the answer on. */
const [START, COUNT, PACE_MS] = [400, 150, 40];

const processorOf = (view: string) => async () => {
  const answer = await openAnswer(view, "mixed", START);
  const time = await answer.stream(COUNT, PACE_MS);
  await answer.close();
  return time;
};

export const measure = () => compare(processorOf("chat"), processorOf("paragraphs"), 3);
