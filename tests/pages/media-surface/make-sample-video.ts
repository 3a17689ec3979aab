/** Draws a video of a few seconds with a tone, and records it. */

const SECONDS = 3;

/**
 * Paints a whole frame from back to front: sky, disc, then mountains. The first fill covers the
 * full canvas, so nothing of the previous frame remains.
 */
function paint(context: CanvasRenderingContext2D, time: number): void {
  const { height, width } = context.canvas;
  const sky = context.createLinearGradient(0, 0, 0, height);
  for (const [place, color] of [
    [0, "#2b4d7c"],
    [0.55, "#e0b08c"],
    [0.56, "#8d8591"],
    [1, "#2d4159"],
  ] as const) {
    // The stops at 0.55 and 0.56 almost touch, which makes a sharp horizon: about 7 pixels at a
    // height of 720.
    sky.addColorStop(place, color);
  }
  context.fillStyle = sky;
  context.fillRect(0, 0, width, height);
  context.fillStyle = "#f8e3b8";
  context.beginPath();
  // The disc travels from 20% to 80% of the width: on 1280 pixels it is at 256 at the start, 640
  // after 1.5 s and 1024 after 3 s.
  context.arc(width * (0.2 + (0.6 * time) / SECONDS), height * 0.38, height * 0.08, 0, 2 * Math.PI);
  context.fill();
  context.fillStyle = "#33445c";
  context.beginPath();
  context.moveTo(0, height * 0.56);
  for (let peak = 0; peak <= 8; peak++) {
    context.lineTo((width * peak) / 8, height * (0.56 - (peak % 2 ? 0.16 : 0.04)));
  }
  context.lineTo(width, height * 0.56);
  context.fill();
}

/** Returns the address of a video that the page can read. */
export async function makeSampleVideo(): Promise<string> {
  const canvas = document.createElement("canvas");
  Object.assign(canvas, { width: 1280, height: 720 });
  const context = canvas.getContext("2d")!;
  const audio = new AudioContext();
  const tone = new OscillatorNode(audio, { frequency: 220 });
  const volume = new GainNode(audio, { gain: 0.05 });
  const sound = audio.createMediaStreamDestination();
  // The tone leads only to the recorded stream and not to the speakers, so recording is silent.
  tone.connect(volume).connect(sound);
  tone.start();
  const stream = new MediaStream([...canvas.captureStream(25).getTracks(), ...sound.stream.getTracks()]);
  const recorder = new MediaRecorder(stream, { mimeType: "video/webm" });
  const parts: Blob[] = [];
  recorder.ondataavailable = ({ data }) => parts.push(data);
  const ended = new Promise((resolve) => {
    recorder.onstop = resolve;
  });
  const start = performance.now();
  const timer = setInterval(() => {
    const time = (performance.now() - start) / 1000;
    paint(context, time);
    // The timer can fire again before it is cleared, and stop() throws on an inactive recorder,
    // hence the check of its state.
    if (time >= SECONDS && recorder.state === "recording") recorder.stop();
  }, 40);
  paint(context, 0);
  recorder.start();
  await ended;
  clearInterval(timer);
  tone.stop();
  await audio.close();
  return URL.createObjectURL(new Blob(parts, { type: "video/webm" }));
}
