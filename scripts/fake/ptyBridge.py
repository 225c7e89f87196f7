"""Ties a new pseudo-terminal to a TCP port of this machine and prints the terminal's path."""
import os
import pty
import select
import socket
import sys
import tty

terminal, device = pty.openpty()
tty.setraw(device)
# A serial line waits for nobody: what no one reads is lost.
os.set_blocking(terminal, False)
link = socket.create_connection(("127.0.0.1", int(sys.argv[1])))
print(os.ttyname(device), flush=True)

while True:
    readable, _, _ = select.select([terminal, link], [], [])
    if link in readable:
        received = link.recv(4096)
        if not received:
            break
        try:
            os.write(terminal, received)
        except BlockingIOError:
            pass
    if terminal in readable:
        link.sendall(os.read(terminal, 4096))
