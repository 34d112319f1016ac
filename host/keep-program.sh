# Runs a program that ends with whoever has started it, also when he is killed: his end of the input
# closes then. Programs that it has started apart from itself are known by the files into which they
# write their numbers; these lie in a folder of its own, which goes with them.
#
#     sh keep-program.sh <folder, or nothing> <program> <arguments …>
place=$1
shift
exec 3<&0

end() {
  [ "$1" -gt 1 ] && { kill -KILL -- "-$1" || kill -KILL "$1"; }
}

"$@" 3<&- </dev/null &
program=$!
# What the shell itself has to say would end it once nobody listens.
exec 2>/dev/null
{
  read -r _ <&3
  end $program
} &
waiting=$!
wait $program
status=$?

kill $waiting
if [ "$place" ]; then
  for file in "$place"/run/*.pid; do end "$(cat "$file")"; done
  rm -rf "$place"
fi
exit $status
