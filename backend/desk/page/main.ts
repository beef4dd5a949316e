const screen = document.querySelector('iframe')!;
screen.src = location.pathname + location.search + location.hash;
