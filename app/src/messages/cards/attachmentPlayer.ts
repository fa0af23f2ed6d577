import { beginAudioUse } from '../../platform/audioMode';
import { type AudioPlayer, type AudioStatus, createAudioPlayer } from '../../platform/audioPlayer';
import { isCallAudioBusy, subscribeCallAudio } from '../../voice/callAudioHold';
import { getVoicePlaybackState, subscribeVoicePlayback } from '../../voice/playbackState';
import { stopVoicePlayback } from '../../voice/speechEngine';

export interface AttachmentAudioState {
  /** The last press is being processed, which may include loading the file. */
  loading: boolean;
  playing: boolean;
  /** In seconds. */
  currentTime: number;
  duration: number;
  error: boolean;
}

export const INITIAL_ATTACHMENT_AUDIO_STATE: AttachmentAudioState = {
  loading: false,
  playing: false,
  currentTime: 0,
  duration: 0,
  error: false,
};

export interface AttachmentAudioPlayer {
  /** Starts, pauses or resumes. Never rejects: errors are in the state. */
  toggle(): Promise<void>;
  dispose(): void;
}

/** Pauses the current recording: only one plays at a time. */
let pausePlaying = () => {};

/** Plays a recording, which is loaded on the first play. */
export function createAttachmentAudioPlayer(
  resolveUri: () => Promise<string>,
  onState: (state: AttachmentAudioState) => void,
): AttachmentAudioPlayer {
  let state = INITIAL_ATTACHMENT_AUDIO_STATE;
  let player: AudioPlayer | undefined;
  /** The file that is being loaded. Loading continues if the start is cancelled. */
  let loading: Promise<void> | undefined;
  /** The start in progress. Cleared if it is cancelled. */
  let start: symbol | undefined;
  let isDisposed = false;
  let isFinished = false;

  const update = (changes: Partial<AttachmentAudioState>) => {
    if (isDisposed) return;
    state = { ...state, ...changes };
    onState(state);
  };
  /** Lets the recording play on when the screen turns off. */
  let audioUse: ReturnType<typeof beginAudioUse> | undefined;
  const endAudioUse = () => {
    audioUse?.then((end) => end()).catch(() => {});
    audioUse = undefined;
  };
  const release = () => {
    endAudioUse();
    player?.release();
    player = undefined;
  };
  const fail = () => {
    release();
    update({ error: true, playing: false });
  };
  const follow = ({ playing, currentTime, duration, ended, failed }: AudioStatus) => {
    if (failed) return fail();
    isFinished ||= ended;
    if (ended) endAudioUse();
    update({ playing: playing && !ended, currentTime, duration });
  };

  const pause = () => {
    endAudioUse();
    if (!state.playing && !start) return;
    player?.pause();
    start = undefined;
    update({ loading: false, playing: false });
  };
  // Calls and texts that are read aloud pause the recording.
  const subscriptions = [
    subscribeCallAudio(() => isCallAudioBusy() && pause()),
    subscribeVoicePlayback(() => getVoicePlaybackState().status === 'playing' && pause()),
  ];

  async function load() {
    const uri = await resolveUri();
    if (isDisposed) return;
    isFinished = false;
    player = await createAudioPlayer(uri, follow);
    if (isDisposed) release();
  }

  async function play(isCancelled: () => boolean) {
    if (pausePlaying !== pause) pausePlaying();
    pausePlaying = pause;
    stopVoicePlayback();
    if (!player) {
      loading ??= load().finally(() => {
        loading = undefined;
      });
      await loading;
    }
    if (isFinished && !isCancelled()) {
      await player?.seekTo(0);
      isFinished = false;
    }
    if (isCancelled()) return;
    audioUse ??= beginAudioUse({ background: true, exclusive: true });
    await audioUse;
    if (isCancelled()) return;
    await player?.play();
    if (!isCancelled()) update({ playing: player !== undefined });
  }

  return {
    async toggle() {
      if (isDisposed || start) return;
      const own = Symbol('start');
      start = own;
      const isCancelled = () => start !== own;
      update({ loading: true, error: false });
      try {
        if (state.playing) pause();
        else await play(isCancelled);
      } catch {
        if (!isCancelled()) fail();
      }
      if (isCancelled()) return;
      start = undefined;
      update({ loading: false });
    },
    dispose() {
      isDisposed = true;
      start = undefined;
      for (const unsubscribe of subscriptions) unsubscribe();
      release();
    },
  };
}
