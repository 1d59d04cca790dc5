declare global {
  interface Window {
    runningMedia: {
      /** Whether a microphone or camera records. */
      records(): boolean;
      /** What records, and the players that go on though nobody sees them. */
      find(): string[];
    };
  }
}

/** Keeps an eye on microphones, cameras and players. Runs in each new document, before its own scripts. */
export function watchMedia(): void {
  const tracks: MediaStreamTrack[] = [];
  const players = new Set<HTMLMediaElement>();
  const { mediaDevices } = navigator;
  const open = mediaDevices?.getUserMedia.bind(mediaDevices); // foreign pages may have none
  if (open) {
    mediaDevices.getUserMedia = async (wanted) => {
      const media = await open(wanted);
      tracks.push(...media.getTracks());
      return media;
    };
  }
  const { play } = HTMLMediaElement.prototype;
  HTMLMediaElement.prototype.play = function () {
    players.add(this);
    return play.call(this);
  };
  const live = () => tracks.filter(({ readyState }) => readyState === 'live');
  window.runningMedia = {
    records: () => live().length > 0,
    find: () => [
      ...live().map(({ kind }) => `the person’s ${kind} is still recorded`),
      ...[...players]
        .filter((player) => !player.paused && !player.ended && !player.checkVisibility())
        .map(({ currentSrc }) => `still plays unseen: ${currentSrc}`),
    ],
  };
}
