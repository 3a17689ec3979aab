/** A short piece of music generated for tests: drum, bass, a tune and a cymbal, repeated */

const SECONDS = 8;
const BEATS_PER_SECOND = 2;
/**
 * In hertz. Each note lasts two seconds, so the four of them fill the eight seconds of the loop
 * exactly.
 */
const BASS = [55, 55, 65.4, 49];
/**
 * In hertz, at four notes per second. The sixteen notes last four seconds and are heard twice per
 * loop.
 */
const TUNE = [440, 523, 659, 784, 659, 523, 587, 494, 440, 330, 392, 523, 494, 440, 392, 330];

function writeMusic(samples: Float32Array, rate: number): void {
  for (let index = 0; index < samples.length; index++) {
    const time = index / rate;
    const sinceBeat = (time * BEATS_PER_SECOND) % 1;
    const sinceNote = (time * BEATS_PER_SECOND * 2) % 1;
    const bass = BASS[Math.floor(time / 2) % BASS.length]!;
    const tune = TUNE[Math.floor(time * BEATS_PER_SECOND * 2) % TUNE.length]!;
    const wave = (frequency: number) => Math.sin(2 * Math.PI * frequency * time);
    // The phase runs over a beat of half a second, not over a second. The pitch therefore falls
    // from (55 + 9 * 30) * 2 = 650 Hz to about 110 Hz.
    const drum =
      Math.sin(2 * Math.PI * (55 * sinceBeat + 9 * (1 - Math.exp(-30 * sinceBeat)))) * Math.exp(-7 * sinceBeat);
    const low = (wave(bass) + 0.5 * wave(2 * bass) + 0.3 * wave(3 * bass)) * 0.16;
    const high = [1, 2, 3, 4, 6].reduce((sum, part) => sum + wave(tune * part) / part ** 1.4, 0);
    // Noise that starts in the middle of each note, because the shifted fraction is 0 there. That
    // keeps it apart from the drum and the start of the tune.
    const cymbal = (Math.random() - 0.5) * Math.exp(-14 * ((sinceNote + 0.5) % 1));
    samples[index] = 0.5 * drum + low + 0.11 * high * Math.exp(-3 * sinceNote) + 0.14 * cymbal;
  }
}

/** Plays the music into a stream only. */
export async function openMusic(): Promise<MediaStream> {
  const audio = new AudioContext();
  const buffer = audio.createBuffer(1, SECONDS * audio.sampleRate, audio.sampleRate);
  writeMusic(buffer.getChannelData(0), audio.sampleRate);
  const source = new AudioBufferSourceNode(audio, { buffer, loop: true });
  const output = audio.createMediaStreamDestination();
  source.connect(output);
  source.start();
  return output.stream;
}
