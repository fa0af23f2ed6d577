import { isMicrophoneAllowed, requestMicrophone } from '../platform/audioRecorder';

export type MicrophoneRequest = () => Promise<boolean>;

/**
 * Returns a function that asks the user for the microphone once, and then only checks the answer.
 * After a second refusal, Android would never ask again.
 */
export function createMicrophoneRequest(): MicrophoneRequest {
  let answer: Promise<boolean> | undefined;
  return async () => {
    if (answer) return (await answer) || isMicrophoneAllowed();
    answer = requestMicrophone();
    return answer;
  };
}
