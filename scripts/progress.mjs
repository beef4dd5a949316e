const { stdout } = process;

/** Shows what is being done, and for how long, until the work is over. */
export async function during(title, work) {
  const start = Date.now();
  const seconds = () => ((Date.now() - start) / 1000).toFixed(stdout.isTTY ? 0 : 1);
  const redraw = () => stdout.write(`\r${title} ... ${seconds()} s`);
  const timer = stdout.isTTY ? setInterval(redraw, 1000) : undefined;
  if (stdout.isTTY) redraw();
  else console.info(`${title} ...`);
  try {
    return await work();
  } finally {
    clearInterval(timer);
    if (stdout.isTTY) console.info(`\r${title}: ${seconds()} s   `);
    else console.info(`${title}: ${seconds()} s`);
  }
}
